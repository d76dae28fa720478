import { useRef } from 'react';
import { type ApiReply, accepted, formOf, httpClient } from '../../common/httpClient.ts';
import { failingAs } from '../../common/notice.ts';
import { type DocumentRecord, DocumentType } from '../../workspace/session/documents/Document.ts';
import { CreateFolderModal, type CreateModalHandle } from '../dialogs/CreateModals.tsx';
import { AddMenu } from '../menus/AddMenu.tsx';

const items = [{ title: '导入' }, { title: '文件夹' }];

type Props = {
  projectId: string;
  folderCode: string;
  /** Called with the id of each new folder. */
  created: (id: string) => unknown;
  importDoc: () => void;
};

/** The "+" of a project: folders and imports land in the open level. */
export function DocumentMenu({ projectId, folderCode, created, importDoc }: Props) {
  const folderModal = useRef<CreateModalHandle>(null);

  async function createFolder(docName: string) {
    const fields = { projectId, docType: DocumentType.FolderDocument, docName, folderCode };
    const reply = httpClient.post('/createDocument', formOf(fields), true);
    created(await failingAs('创建失败，请稍后再试！', newDocumentId(reply)));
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

/** The service answers with the new document, or with the usual envelope when it refuses. */
async function newDocumentId(reply: Promise<ApiReply | DocumentRecord>): Promise<string> {
  const answer = await reply;
  if ('documentName' in answer) return answer._id || answer.id || '';
  await accepted(Promise.resolve(answer as ApiReply));
  return '';
}
