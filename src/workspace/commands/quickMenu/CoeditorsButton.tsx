import { useLive } from '../../../common/LiveState.ts';
import { coeditorManager } from '../../session/coeditors/coeditorManager.ts';
import { QuickButton } from './QuickButton.tsx';

/** Shows who else is in the project, while anybody is. */
export function CoeditorsButton() {
  const { coeditorList, isListed } = useLive(coeditorManager);
  return (
    coeditorList.length > 1 && (
      <QuickButton
        name="协同人员"
        icon="coordination.png"
        pressed={isListed}
        onPress={() => coeditorManager.list(!isListed)}
      />
    )
  );
}
