import { useRef } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { type ApiReply, accepted, formOf, httpClient } from '../../common/httpClient.ts';
import { failingAs } from '../../common/notice.ts';
import { DocumentType } from '../../workspace/session/documents/Document.ts';
import { CreateFolderModal, type CreateModalHandle } from '../dialogs/CreateModals.tsx';
import { AddMenu } from '../menus/AddMenu.tsx';

const items = [{ title: '导入' }, { title: '文件夹' }];

type Props = { projectId: string; folderCode: string; importDoc: () => void };

/** The "+" of a project: folders and imports land in the open level. */
export function DocumentMenu({ projectId, folderCode, importDoc }: Props) {
  const folderModal = useRef<CreateModalHandle>(null);

  async function createFolder(docName: string) {
    const fields = { projectId, docType: DocumentType.FolderDocument, docName, folderCode };
    await failingAs(
      '创建失败，请稍后再试！',
      created(httpClient.post('/createDocument', formOf(fields), true)),
    );
    eventBus.emit('updateList');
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

/** The path answers with the new document, or with the usual envelope. */
async function created(reply: Promise<ApiReply | { documentName: string }>): Promise<void> {
  const answer = await reply;
  if (!('documentName' in answer)) await accepted(Promise.resolve(answer));
}
