// The dialogs that ask for a new project and a new folder. The host sends the request in `confirm`, and the dialog
// closes when that has succeeded.
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { RadioField } from '../../common/widgets/ChoiceField.tsx';
import { DialogButtons, DialogFrame, DialogRow } from '../../common/widgets/DialogFrame.tsx';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { NameField } from './NameField.tsx';

export type ProjectKind = 'private' | 'public';
export type CreateModalHandle = { readonly modal: PopupModalHandle | null };

type ProjectProps = { ref?: Ref<CreateModalHandle>; confirm: (name: string, type: ProjectKind) => unknown };

export function CreateProjectModal({ ref, confirm }: ProjectProps) {
  const [proType, setProType] = useState<ProjectKind>('private');
  const { modal, name, setName, close } = useNameModal(ref, '新建项目');
  return (
    <PopupModal ref={modal}>
      <DialogFrame title="新建项目" close={close}>
        <DialogRow name="项目类型">
          <div style={{ display: 'flex', width: '63%' }}>
            <RadioField
              rightText="私有"
              isChecked={proType === 'private'}
              click={() => setProType('private')}
            />
            <RadioField
              rightText="公开"
              isChecked={proType === 'public'}
              click={() => setProType('public')}
            />
          </div>
        </DialogRow>
        <NameField title="项目名称" value={name} change={setName} />
        <DialogButtons close={close} action="确定" run={() => confirm(name, proType)} />
      </DialogFrame>
    </PopupModal>
  );
}

type FolderProps = { ref?: Ref<CreateModalHandle>; confirm: (name: string) => unknown };

export function CreateFolderModal({ ref, confirm }: FolderProps) {
  const { modal, name, setName, close } = useNameModal(ref, '新建文件夹');
  return (
    <PopupModal ref={modal}>
      <DialogFrame title="新建文件夹" close={close}>
        <NameField title="文件夹名称" value={name} change={setName} />
        <DialogButtons close={close} action="确定" run={() => confirm(name)} />
      </DialogFrame>
    </PopupModal>
  );
}

/**
 * `close` puts the usual name back. A tap beside the dialog only hides it, so the typed name is there the next time.
 */
function useNameModal(ref: Ref<CreateModalHandle> | undefined, usualName: string) {
  const modal = useRef<PopupModalHandle>(null);
  const [name, setName] = useState(usualName);
  function close() {
    modal.current?.isShowModal(false);
    setName(usualName);
  }
  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
  }));
  return { modal, name, setName, close };
}
