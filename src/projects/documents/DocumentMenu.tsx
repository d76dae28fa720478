import { useRef } from 'react';
import { failingAs } from '../../common/notice.ts';
import { syncHub } from '../../workspace/session/coeditors/syncHub.ts';
import { type Document, DocumentType } from '../../workspace/session/documents/Document.ts';
import { documentController } from '../../workspace/session/documents/documentController.ts';
import { CreateFolderModal, type CreateModalHandle } from '../dialogs/CreateModals.tsx';
import { AddMenu } from '../menus/AddMenu.tsx';

const items = [{ title: '导入' }, { title: '文件夹' }];

type Props = {
  projectId: string;
  folderCode: string;
  created: (folder: Document) => void;
  importDoc: () => void;
};

/** The "+" of a project: folders and imports land in the open level. */
export function DocumentMenu({ projectId, folderCode, created, importDoc }: Props) {
  const folderModal = useRef<CreateModalHandle>(null);

  async function createFolder(name: string) {
    const { FolderDocument } = DocumentType;
    const creating = documentController.createDocument(projectId, name, FolderDocument, folderCode);
    const folder = await failingAs('创建失败，请稍后再试！', creating);
    syncHub.syncCreateDocument(folder);
    created(folder);
  }

  function itemCallBack(title: string) {
    if (title === '导入') importDoc();
    if (title === '文件夹') folderModal.current?.modal?.isShowModal(true);
  }

  return (
    <>
      <AddMenu item={items} itemCallBack={itemCallBack} />
      <CreateFolderModal ref={folderModal} confirm={createFolder} />
    </>
  );
}
