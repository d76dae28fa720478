import { useReducer } from 'react';
import { useBusEvent } from '../../../common/useBusEvent.ts';
import { ToolButton } from '../../commands/quickMenu/ToolButton.tsx';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { EntityType } from '../../scene/enums.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';

const hasMass = () =>
  assemblyManager.instances.length > 0 ||
  entityManager.entityInfoList.some(({ type }) => type === EntityType.SOLID);

/** Weighs the model. An empty one has nothing to weigh until somebody makes its first body. */
export function MassButton() {
  const [isOffered, look] = useReducer(hasMass, undefined, hasMass);
  useBusEvent('modelChanged', look, !isOffered);
  return isOffered && <ToolButton tool="QualityAttributy" name="质量属性" icon="icons-new/mass.png" />;
}
