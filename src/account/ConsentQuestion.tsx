import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { say } from '../common/notice.ts';
import { ConfirmDialog } from '../common/widgets/ConfirmDialog.tsx';
import type { PopupModalHandle } from '../common/widgets/PopupModal.tsx';

/** `ask` says `thanks` once the user has agreed. */
export type ConsentQuestionHandle = { ask(thanks: string): void };

type Props = { ref?: Ref<ConsentQuestionHandle>; onAgree: () => void };

/** For a user who signs in without having ticked the agreement. */
export function ConsentQuestion({ ref, onAgree }: Props) {
  const dialog = useRef<PopupModalHandle>(null);
  const [thanks, setThanks] = useState('');
  useImperativeHandle(
    ref,
    () => ({
      ask(words) {
        setThanks(words);
        dialog.current?.isShowModal(true);
      },
    }),
    [],
  );
  return (
    <ConfirmDialog
      ref={dialog}
      title="是否同意我们的协议政策?"
      refuse="拒绝"
      accept="同意"
      onRefuse={() => say('请先阅读并同意我们的协议政策!')}
      onAccept={() => {
        onAgree();
        say(thanks);
      }}
    />
  );
}
