import { picture } from '../../../common/picture.ts';
import { featureIcon } from '../../commands/featureIcon.ts';
import { loadTexts } from '../../commands/texts/textOf.ts';
import { toolGroups } from '../tools/toolset.ts';

/** Loads the names and icons of a sketch's buttons while the user still chooses what it stands on. */
export function loadBar(): void {
  loadTexts();
  const tools = Object.values(toolGroups).flatMap(Object.keys);
  for (const name of ['ShowConstraint', 'ShowDimension', ...tools])
    new Image().src = picture(featureIcon(name));
}
