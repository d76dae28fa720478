// The rows of a part: its bodies, surfaces and curves by groups, the default planes, and its history.
import { featureIcon } from '../../commands/featureIcon.ts';
import type { Entity } from '../../model/Entity.ts';
import type { Feature } from '../../model/features/Feature.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { EntityViewInfo, FeatureId } from '../../scene/types.ts';
import type { Piece, TreeRow, TreeState } from './TreeRow.ts';
import { setEntityVisible } from './visibility.ts';

const groups = [
  { key: 'part', title: '实体', type: EntityType.SOLID, icon: 'tree/body.svg' },
  { key: 'surface', title: '曲面', type: EntityType.SHELL, icon: 'tree/surface.svg' },
  { key: 'curve', title: '曲线', type: EntityType.CURVE, icon: 'tree/curve.svg' },
] as const;

const withEye: ReadonlySet<string> = new Set(['Sketch', 'DatumPlane', 'DatumLine', 'Mesh']);
const icons: Partial<Record<string, string>> = { Plane: 'PlaneSurface', SurfaceKnit: 'KnitSurface' };

export function partRows(state: TreeState): TreeRow[] {
  const entities = new Set(selectionManager.selectedElements.map(({ entityId }) => entityId));
  const bodies = groups.flatMap(({ key, title, type, icon }) => {
    const members = entityManager.entityInfoList.filter(info => info.type === type);
    const isOpen = state.toggled.has(key);
    const heading = { key, name: `${title}:${members.length}`, depth: 0, isOpen, ...plain };
    const rowOf = (info: EntityViewInfo): TreeRow => {
      const key = `entity ${info.id}`;
      return {
        key,
        name: info.name,
        icon,
        depth: 1,
        isSelected: entities.has(info.id) || state.marked.has(key),
        isVisible: info.visible,
        piece: bodyPiece(info),
        isSelectedAlone: true,
      };
    };
    return isOpen ? [heading, ...members.map(rowOf)] : [heading];
  });
  return [...bodies, ...featureRows(state)];
}

/** The default planes and the features before the roll-back bar. `selected` are those of which more than elements is selected. */
export function featureRows(
  state: TreeState,
  pieceOf = featurePiece,
  selected: readonly (FeatureId | undefined)[] = [],
): TreeRow[] {
  const made = new Set([...selected, ...selectionManager.selectedElements.map(({ hi }) => hi)]);
  const { initFeatureList, featureList, rollIndex } = featureManager;
  return [...initFeatureList, ...featureList.slice(0, rollIndex + 1)].map(feature => {
    const key = `feature ${feature.id}`;
    return {
      key,
      name: feature.name,
      icon: featureIcon(icons[feature.type] ?? feature.type),
      depth: 0,
      isSelected: made.has(feature.id) || state.marked.has(key),
      isVisible: feature.visible,
      piece: pieceOf(feature),
      isSelectedAlone: true,
    };
  });
}

const plain = { isSelected: false, isVisible: true } as const;

function bodyPiece({ id, type }: EntityViewInfo): Piece {
  const elements = () => elementManager.getElementsByEntity(id);
  const isShown = type === EntityType.SOLID ? ({ type }: Element) => type === ElementType.FACE : () => true;
  return {
    ...selecting(elements, isShown),
    setVisible(visible) {
      const entity = entityManager.getEntity(id) as Entity | undefined;
      if (!entity) return;
      entity.setVisible(visible);
      setEntityVisible(entity, visible);
    },
  };
}

export function featurePiece(feature: Feature): Piece {
  const piece = selecting(() => elementManager.getElementsByFeature(feature));
  if (!withEye.has(feature.type) || feature.rolledOff || feature.cover) return piece;
  return {
    ...piece,
    setVisible(visible) {
      feature.setVisible(visible);
      const entity = entityManager.getEntityByFeatureId(feature.id) as Entity | undefined;
      if (entity) setEntityVisible(entity, visible);
    },
  };
}

function selecting(elements: () => readonly Element[], isShown: (element: Element) => boolean = () => true) {
  return {
    select: () =>
      selectionManager.addMultipleSelectElements(
        elements().filter(element => element.active && isShown(element)),
      ),
    deselect: () => selectionManager.removeMultipleElements(elements()),
  };
}
