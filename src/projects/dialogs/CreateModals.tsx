// The dialogs that ask for a new project and a new folder. The host sends the request in `confirm`, and the dialog
// closes when that has succeeded.
import { type Ref, useState } from 'react';
import { RadioField } from '../../common/widgets/ChoiceField.tsx';
import { InputField } from '../../common/widgets/InputField.tsx';
import { PopupModal } from '../../common/widgets/PopupModal.tsx';
import { DialogButtons, DialogFrame, DialogRow, dialogInput } from './DialogFrame.tsx';
import { type DialogHandle, useDialog } from './useDialog.ts';

export type ProjectKind = 'private' | 'public';
type ProjectProps = { ref: Ref<DialogHandle>; confirm: (name: string, type: ProjectKind) => unknown };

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
        <DialogRow name="项目名称">
          <InputField name="" defaultValue={name} getInput={setName} wrapStyle={dialogInput} />
        </DialogRow>
        <DialogButtons close={close} action="确定" run={() => confirm(name, proType)} />
      </DialogFrame>
    </PopupModal>
  );
}

type FolderProps = { ref: Ref<DialogHandle>; confirm: (name: string) => unknown };

export function CreateFolderModal({ ref, confirm }: FolderProps) {
  const { modal, name, setName, close } = useNameModal(ref, '新建文件夹');
  return (
    <PopupModal ref={modal}>
      <DialogFrame title="新建文件夹" close={close}>
        <DialogRow name="文件夹名称">
          <InputField name="" defaultValue={name} getInput={setName} wrapStyle={dialogInput} />
        </DialogRow>
        <DialogButtons close={close} action="确定" run={() => confirm(name)} />
      </DialogFrame>
    </PopupModal>
  );
}

/**
 * `close` puts the usual name back. A tap beside the dialog only hides it, so the typed name is there the next time.
 */
function useNameModal(ref: Ref<DialogHandle>, usualName: string) {
  const { modal, close: hide } = useDialog(ref);
  const [name, setName] = useState(usualName);
  function close() {
    hide();
    setName(usualName);
  }
  return { modal, name, setName, close };
}
