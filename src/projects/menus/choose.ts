import { ActionSheet } from 'antd-mobile';
import { navigation } from '../../common/navigation.ts';
import { getActionSheetArr } from './getActionSheetArr.tsx';

/** A sheet from the bottom edge. Its first entry, and a back press, lead out without a choice. */
export function choose(texts: readonly string[], chosen: (index: number) => void): void {
  const sheet = ActionSheet.show({
    actions: getActionSheetArr(['取消', ...texts]),
    closeOnAction: true,
    onAction(_, index) {
      if (index > 0) chosen(index - 1);
    },
    afterClose: () => closeLayer(),
  });
  const closeLayer = navigation.openLayer(() => sheet.close());
}
