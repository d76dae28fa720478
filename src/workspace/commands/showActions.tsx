import { ActionSheet } from 'antd-mobile';
import { navigation } from '../../common/navigation.ts';
import { picture } from '../../common/picture.ts';
import styles from './showActions.module.css';

export type Action = {
  name: string;
  /** The icon's path under public/images. */
  img?: string;
  handle: () => void;
};

/** Lets the user pick one action, or none: by "取消", by a tap beside the sheet or by a back press. */
export function showActions(list: readonly Action[]): void {
  const sheet = ActionSheet.show({
    actions: list.map(({ name, img }) => ({
      key: name,
      text: (
        <span className={styles.action}>
          {img && <img src={picture(img)} alt="" />}
          {name}
        </span>
      ),
    })),
    cancelText: '取消',
    popupClassName: styles.sheet,
    closeOnAction: true,
    onAction: (_, index) => list[index]?.handle(),
    afterClose: () => closeLayer(),
  });
  const closeLayer = navigation.openLayer(() => sheet.close());
}
