import { useRef } from 'react';
import { accepted, formOf, httpClient } from '../../common/httpClient.ts';
import { failingAs } from '../../common/notice.ts';
import {
  CreateFolderModal,
  type CreateModalHandle,
  CreateProjectModal,
  type ProjectKind,
} from '../dialogs/CreateModals.tsx';
import { AddMenu } from '../menus/AddMenu.tsx';

const items = [{ title: '导入' }, { title: '项目' }, { title: '文件夹' }];

type Props = { folderCode: string | number; created: () => Promise<unknown>; importDoc: () => void };

/**
 * The "+" of an own level: new projects, new folders and imports land in it. A dialog stays open until the list has what
 * was made, or the user would make it again.
 */
export function CreateMenu({ folderCode, created, importDoc }: Props) {
  const projectModal = useRef<CreateModalHandle>(null);
  const folderModal = useRef<CreateModalHandle>(null);

  async function create(path: string, body: unknown) {
    await failingAs('创建失败，请稍后再试！', accepted(httpClient.change(path, body)));
    await created();
  }
  // The service wants the number 0 for the top level and the id as text for any other folder.
  const code = String(folderCode) === '0' ? 0 : String(folderCode);
  const createProject = (projectName: string, kind: ProjectKind) => {
    const privateOwned = kind === 'private' ? 'true' : 'false';
    return create('/newproject', { projectName, privateOwned, folderCode: code });
  };
  const createFolder = (folderName: string) => create('/newfolder', formOf({ folderName, folderCode }));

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
    </>
  );
}
