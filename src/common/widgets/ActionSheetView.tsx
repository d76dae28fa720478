import { useLive } from '../LiveState.ts';
import { picture } from '../picture.ts';
import { useBackPress } from '../screen.ts';
import styles from './ActionSheetView.module.css';
import { type Action, actionSheet } from './actionSheet.ts';
import { ModalLayer } from './PopupModal.tsx';
import { restsAfterChange } from './restsAfterChange.ts';

/** "取消", a tap beside the sheet and a back press close it. */
export function ActionSheetView() {
  const { list } = useLive(actionSheet);
  const close = () => actionSheet.close();
  useBackPress(list.length > 0, close);
  if (list.length === 0) return null;
  const choose = ({ handle }: Action) => {
    close();
    handle();
  };
  return (
    <ModalLayer closeModal={close}>
      <div className={styles.sheet}>
        <div ref={restsAfterChange} className={styles.list}>
          {list.map(action => (
            <button
              key={`${action.name} ${action.id}`}
              type="button"
              data-danger={action.danger}
              data-chosen={action.chosen}
              onClick={() => choose(action)}
            >
              <span>
                {action.img && <img src={picture(action.img)} alt="" />}
                {action.name}
              </span>
            </button>
          ))}
        </div>
        <button type="button" onClick={close}>
          取消
        </button>
      </div>
    </ModalLayer>
  );
}
