import { useLive } from '../../../common/LiveState.ts';
import { QuickButton } from '../../commands/quickMenu/QuickButton.tsx';
import { modelTree } from './modelTree.ts';
import { useTreeTitle } from './TreePanel.tsx';

/** Opens and closes the list of what the model holds. */
export function TreeButton() {
  const { isOpen } = useLive(modelTree);
  const toggle = () => (isOpen ? modelTree.close() : modelTree.open());
  return <QuickButton name={useTreeTitle()} icon="tree/tree.svg" pressed={isOpen} onPress={toggle} />;
}
