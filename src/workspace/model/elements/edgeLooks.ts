import { ViewState } from '../../scene/enums.ts';

const looks = {
  [ViewState.Preview]: 'preview',
  [ViewState.Normal]: 'outwork',
  [ViewState.Highlight]: 'highlightNormal',
  [ViewState.Selected]: 'selected',
  [ViewState.RefHighlight]: 'refHighlightNormal',
  [ViewState.RefSelected]: 'refSelectedNormal',
} as const;

/** How the wide line over an edge looks in a view state: a key of `Edge2Materials`, none where the look stays. */
export function edgeLook(state: ViewState): (typeof looks)[keyof typeof looks] | undefined {
  return state in looks ? looks[state as keyof typeof looks] : undefined;
}
