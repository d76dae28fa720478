import { ActionSheet } from 'antd-mobile';
import { navigation } from '../../common/navigation.ts';

/** A sheet from the bottom edge. "取消", a tap beside it and a back press lead out without a choice. */
export function choose(texts: readonly string[], chosen: (index: number) => void): void {
  let isChosen = false;
  const sheet = ActionSheet.show({
    actions: texts.map(text => ({ key: text, text, danger: text === '删除' })),
    cancelText: '取消',
    closeOnAction: true,
    onAction(_, index) {
      // The sheet takes taps until it has slid away.
      if (!isChosen) chosen(index);
      isChosen = true;
    },
    afterClose: () => closeLayer(),
  });
  const closeLayer = navigation.openLayer(() => sheet.close());
}
