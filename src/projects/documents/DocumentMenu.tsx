import { useRef } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { formOf, httpClient } from '../../common/httpClient.ts';
import { Toast, type ToastHandle } from '../../common/widgets/Toast.tsx';
import { DocumentType } from '../../workspace/session/documents/Document.ts';
import { CreateFolderModal, type CreateModalHandle } from '../dialogs/CreateModals.tsx';
import { AddMenu } from '../menus/AddMenu.tsx';
import { useSingleRun } from '../useSingleRun.ts';

const items = [{ title: '导入' }, { title: '文件夹' }];

type Props = { projectId: string; folderCode: string; importDoc: () => void };

/** The "+" of a project: folders and imports land in the open level. */
export function DocumentMenu({ projectId, folderCode, importDoc }: Props) {
  const toast = useRef<ToastHandle>(null);
  const folderModal = useRef<CreateModalHandle>(null);

  const createFolder = useSingleRun(async (docName: string) => {
    const fields = { projectId, docType: DocumentType.FolderDocument, docName, folderCode };
    const reply = await httpClient.post('/createDocument', formOf(fields), true).catch(() => undefined);
    if (!isAccepted(reply)) return toast.current?.show('创建失败，请稍后再试！');
    folderModal.current?.close();
    eventBus.emit('updateList');
  });

  function itemCallBack(title: string) {
    if (title === '导入') importDoc();
    if (title === '文件夹') folderModal.current?.modal?.isShowModal(true);
  }

  return (
    <>
      <AddMenu item={items} itemCallBack={itemCallBack} />
      <CreateFolderModal ref={folderModal} confirm={createFolder} />
      <Toast ref={toast} />
    </>
  );
}

/** The path answers with the new document, or with the usual envelope. */
const isAccepted = (reply?: object) =>
  reply !== undefined &&
  reply !== null &&
  ('documentName' in reply || ('code' in reply && reply.code === 200));
