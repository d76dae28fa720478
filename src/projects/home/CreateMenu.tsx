import { useRef } from 'react';
import { formOf, httpClient } from '../../common/httpClient.ts';
import { Toast, type ToastHandle } from '../../common/widgets/Toast.tsx';
import {
  CreateFolderModal,
  type CreateModalHandle,
  CreateProjectModal,
  type ProjectKind,
} from '../dialogs/CreateModals.tsx';
import { AddMenu } from '../menus/AddMenu.tsx';
import { useSingleRun } from '../useSingleRun.ts';

const items = [{ title: '导入' }, { title: '项目' }, { title: '文件夹' }];

type Props = { folderCode: string | number; created: () => void; importDoc: () => void };

/** The "+" of an own level: new projects, new folders and imports land in it. */
export function CreateMenu({ folderCode, created, importDoc }: Props) {
  const toast = useRef<ToastHandle>(null);
  const projectModal = useRef<CreateModalHandle>(null);
  const folderModal = useRef<CreateModalHandle>(null);

  const create = useSingleRun(async (path: string, body: unknown, modal: CreateModalHandle | null) => {
    const reply = await httpClient.post(path, body, body instanceof FormData).catch(() => undefined);
    if (reply?.code !== 200) return toast.current?.show('创建失败，请稍后再试！');
    modal?.close();
    created();
  });
  // The top level is a number here, any other folder goes by its id as text.
  const code = String(folderCode) === '0' ? 0 : String(folderCode);
  const createProject = (projectName: string, kind: ProjectKind) => {
    const privateOwned = kind === 'private' ? 'true' : 'false';
    create('/newproject', { projectName, privateOwned, folderCode: code }, projectModal.current);
  };
  const createFolder = (folderName: string) =>
    create('/newfolder', formOf({ folderName, folderCode }), folderModal.current);

  function itemCallBack(title: string) {
    if (title === '导入') importDoc();
    if (title === '项目') projectModal.current?.modal?.isShowModal(true);
    if (title === '文件夹') folderModal.current?.modal?.isShowModal(true);
  }

  return (
    <>
      <AddMenu item={items} itemCallBack={itemCallBack} />
      <CreateProjectModal ref={projectModal} confirm={createProject} />
      <CreateFolderModal ref={folderModal} confirm={createFolder} />
      <Toast ref={toast} />
    </>
  );
}
