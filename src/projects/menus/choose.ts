import { showActions } from '../../common/widgets/actionSheet.ts';

/** Lets the user choose one of the texts, or none. */
export function choose(texts: readonly string[], chosen: (index: number) => void): void {
  showActions(texts.map((name, index) => ({ name, danger: name === '删除', handle: () => chosen(index) })));
}
