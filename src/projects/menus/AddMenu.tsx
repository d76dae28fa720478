import { AddOutline } from 'antd-mobile-icons';
import { useState } from 'react';
import { useBackPress } from '../../common/screen.ts';
import styles from './AddMenu.module.css';

/** The round "+" over a list, which unfolds what can be created there. */
export function AddMenu({ items }: { items: Readonly<Record<string, () => void>> }) {
  const [unfold, setUnfold] = useState(false);
  const close = () => setUnfold(false);
  useBackPress(unfold, close);
  return (
    <>
      {unfold && (
        <div className={styles.layer}>
          <button type="button" className={styles.backdrop} aria-label="关闭" onClick={close} />
          <div className={styles.items}>
            {Object.entries(items).map(([title, choose]) => (
              <button
                key={title}
                type="button"
                onClick={() => {
                  close();
                  choose();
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
        onClick={() => setUnfold(!unfold)}
      >
        <AddOutline />
      </button>
    </>
  );
}
