import { Plus } from 'lucide-react';
import { type Ref, useCallback, useImperativeHandle, useState } from 'react';
import { useBackPress } from '../../common/screen.ts';
import { leavesAsItCame } from '../../common/widgets/leavesAsItCame.ts';
import styles from './AddMenu.module.css';

type AddMenuHandle = { openOrClose(open?: boolean): void };

type Props = {
  ref?: Ref<AddMenuHandle>;
  item: readonly { title: string }[];
  itemCallBack: (title: string) => void;
};

/** The round "+" over a list, which unfolds what can be created there. */
export function AddMenu({ ref, item, itemCallBack }: Props) {
  const [unfold, setUnfold] = useState(false);
  const openOrClose = useCallback((open = true) => setUnfold(open), []);
  useImperativeHandle(ref, () => ({ openOrClose }), [openOrClose]);
  useBackPress(unfold, () => openOrClose(false));
  return (
    <>
      {unfold && (
        <div ref={leavesAsItCame} className={styles.layer}>
          <button
            type="button"
            className={styles.backdrop}
            aria-label="关闭"
            onClick={() => openOrClose(false)}
          />
          <div className={styles.items}>
            {item.map(({ title }) => (
              <button
                key={title}
                type="button"
                onClick={() => {
                  openOrClose(false);
                  itemCallBack(title);
                }}
              >
                {title}
              </button>
            ))}
          </div>
        </div>
      )}
      <button
        type="button"
        className={styles.button}
        aria-label="新建"
        aria-expanded={unfold}
        onClick={() => openOrClose(!unfold)}
      >
        <Plus />
      </button>
    </>
  );
}
