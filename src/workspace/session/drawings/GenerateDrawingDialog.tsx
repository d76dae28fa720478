import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { useAttempt } from '../../../common/attempt.ts';
import { say } from '../../../common/notice.ts';
import { pause } from '../../../common/pause.ts';
import { picture } from '../../../common/picture.ts';
import { useIsOnTop } from '../../../common/screen.ts';
import { userSession } from '../../../common/userSession.ts';
import { CheckField } from '../../../common/widgets/ChoiceField.tsx';
import { DialogFooter, DialogFrame } from '../../../common/widgets/DialogFrame.tsx';
import { PopupModal, type PopupModalHandle } from '../../../common/widgets/PopupModal.tsx';
import styles from './GenerateDrawingDialog.module.css';
import { type Choice, generateDrawing, sheets } from './generateDrawing.ts';

const options = [
  { name: '四个视图', image: 'five-view.png', hasViews: true },
  { name: '没有视图', image: 'no-view.png', hasViews: false },
] as const;

/** What the user has chosen last, for his next drawing. */
let chosen: Choice;
const forget = () => {
  chosen = { sheet: sheets[0], hasViews: true, hiddenLines: false };
};
forget();
userSession.onEnd(forget);

/** The chosen row may lie below the visible ones. */
const showRow = (row: HTMLElement | null) => row?.scrollIntoView({ block: 'nearest' });

/** Asks what the drawing of the open part should look like. `onDone` is called once it is there. */
export function GenerateDrawingDialog({ ref, onDone }: { ref: Ref<PopupModalHandle>; onDone: () => void }) {
  const modal = useRef<PopupModalHandle>(null);
  const form = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => ({ isShowModal: visible => modal.current?.isShowModal(visible) }), []);
  const [choice, setChoice] = useState(chosen);
  const choose = (changed: Partial<Choice>) => {
    chosen = { ...choice, ...changed };
    setChoice(chosen);
  };
  const close = () => modal.current?.isShowModal(false);
  const isOnTop = useIsOnTop();
  const [create, busy] = useAttempt(async () => {
    await generateDrawing(choice);
    say('工程图生成完毕');
    // The user has closed the dialog and does something else.
    if (!form.current) return;
    close();
    // The message may disappear together with the page.
    await pause(1000);
    if (isOnTop()) onDone();
  });
  return (
    <PopupModal ref={modal} width="min(360px, 90%)">
      <DialogFrame title="创建工程图" close={close}>
        <div ref={form} className={styles.form} inert={busy}>
          <div className={styles.heading}>
            <span>模板</span>
            <span>类型</span>
          </div>
          <ul className={styles.sheets}>
            {sheets.map(sheet => (
              <li key={sheet.name}>
                <button
                  ref={sheet === choice.sheet ? showRow : undefined}
                  type="button"
                  aria-pressed={sheet === choice.sheet}
                  onClick={() => choose({ sheet })}
                >
                  <span>{sheet.name}</span>
                  <span>ISO</span>
                </button>
              </li>
            ))}
          </ul>
          <div className={styles.heading}>选项</div>
          <div className={styles.options}>
            {options.map(({ name, image, hasViews }) => (
              <button
                key={name}
                type="button"
                aria-pressed={hasViews === choice.hasViews}
                onClick={() => choose({ hasViews, hiddenLines: hasViews && choice.hiddenLines })}
              >
                <img src={picture(image)} width={72} height={48} alt="" />
                {name}
              </button>
            ))}
          </div>
          {choice.hasViews && (
            <CheckField
              rightText="显示隐藏线"
              wrap={{ width: 'auto' }}
              isChecked={choice.hiddenLines}
              click={() => choose({ hiddenLines: !choice.hiddenLines })}
            />
          )}
        </div>
        <DialogFooter refuse={{ press: close }} action="创建" run={create} busy={busy} />
      </DialogFrame>
    </PopupModal>
  );
}
