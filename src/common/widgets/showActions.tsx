import { attempt } from '../attempt.ts';
import { navigation } from '../navigation.ts';
import { picture } from '../picture.ts';
import styles from './showActions.module.css';

export type Action = {
  name: string;
  /** The icon's path under public/images. */
  img?: string;
  /** It takes something away. */
  danger?: boolean;
  /** It is what holds now. */
  chosen?: boolean;
  handle: () => void;
};

/** Lets the user pick one action, or none: by "取消", by a tap beside the sheet or by a back press. */
export const showActions = (list: readonly Action[]) => attempt(() => openSheet(list));

async function openSheet(list: readonly Action[]): Promise<void> {
  // Modules that are tested without a browser import this one, and the sheet brings its styles. It comes from its own
  // module: the library's index, loaded like this, would cut the app's first file into forty.
  const { default: ActionSheet } = await import('antd-mobile/es/components/action-sheet');
  let isPicked = false;
  const sheet = ActionSheet.show({
    actions: list.map(({ name, img, danger, chosen }) => ({
      key: name,
      danger,
      text: (
        <span className={styles.action} data-chosen={chosen}>
          {img && <img src={picture(img)} alt="" />}
          {name}
        </span>
      ),
    })),
    cancelText: '取消',
    popupClassName: styles.sheet,
    styles: { mask: { background: 'var(--dimmed)' } },
    closeOnAction: true,
    onAction(_, index) {
      // The sheet takes taps until it has slid away.
      if (!isPicked) list[index]?.handle();
      isPicked = true;
    },
    afterClose: () => closeLayer(),
  });
  const closeLayer = navigation.openLayer(() => sheet.close());
}
