// The rows of a part: its bodies, surfaces, curves and annotations by groups, the default planes, and its history.
import { eventBus } from '../../../common/eventBus.ts';
import { commandServices } from '../../commands/commandServices.ts';
import { editFeature } from '../../commands/editFeature.ts';
import { featureIcon } from '../../commands/featureIcon.ts';
import { viewManager } from '../../model/annotations/viewManager.ts';
import type { Feature } from '../../model/features/Feature.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { EntityId, EntityViewInfo, FeatureId } from '../../scene/types.ts';
import { canEdit } from '../../session/documents/canEdit.ts';
import { isSelectable } from '../../session/view/selectedPieces.ts';
import { selectedLook } from './selectedLook.ts';
import type { Piece, TreeRow, TreeState } from './TreeRow.ts';
import { setAllTypeEntitiesVisible, setEntityVisible } from './visibility.ts';

const groups = [
  { key: 'part', title: '实体', type: EntityType.SOLID, kind: 'Solid', icon: 'tree/body.svg' },
  { key: 'surface', title: '曲面', type: EntityType.SHELL, kind: 'Surface', icon: 'tree/surface.svg' },
  { key: 'curve', title: '曲线', type: EntityType.CURVE, kind: 'Curve', icon: 'tree/curve.svg' },
] as const;

const withEye: ReadonlySet<string> = new Set(['Sketch', 'DatumPlane', 'DatumLine', 'Mesh']);
const icons: Partial<Record<string, string>> = { Plane: 'PlaneSurface', SurfaceKnit: 'KnitSurface' };

export const partRows = (state: TreeState): TreeRow[] => [
  ...groups.flatMap(group => bodyRows(group, state)),
  ...annotationRows(state),
  ...featureRows(state),
];

function bodyRows({ key, title, type, kind, icon }: (typeof groups)[number], state: TreeState): TreeRow[] {
  const bodies = entityManager.entityInfoList.filter(info => info.type === type);
  const selected = new Set(selectionManager.selectedElements.map(({ entityId }) => entityId));
  const heading = {
    ...headingOf(`${title}:${bodies.length}`, key, state.toggled.has(key)),
    isVisible: bodies.length === 0 || bodies.some(({ visible }) => visible),
    piece: () => (bodies.length > 0 ? groupPiece(bodies, kind) : {}),
  };
  if (!heading.isOpen) return [heading];
  const rows = bodies.map(info => {
    const key = `entity ${info.id}`;
    return {
      key,
      type,
      name: info.name,
      icon,
      depth: 1,
      isSelected: selected.has(info.id) || state.marked.has(key),
      isSelectedAlone: true,
      isVisible: info.visible,
      piece: () => bodyPiece(info),
    };
  });
  return [heading, ...rows];
}

function annotationRows(state: TreeState): TreeRow[] {
  const { featureList } = viewManager.pmiFeatures;
  if (featureList.length === 0) return [];
  const heading = headingOf(`标注:${featureList.length}`, 'annotation', state.toggled.has('annotation'));
  if (!heading.isOpen) return [heading];
  const made = featuresOfSelection();
  const rows = featureList.map(feature => ({
    ...featureRow(feature, state, made, 'annotation'),
    depth: 1,
    piece: () => featurePiece(feature, true),
  }));
  return [heading, ...rows];
}

/**
 * The default planes and the features before the roll-back bar. Marked are those in `selected` and those that have
 * made what is selected.
 */
export function featureRows(
  state: TreeState,
  selected: readonly FeatureId[] = [],
  pieceOf: (feature: Feature) => Piece = feature => featurePiece(feature),
): TreeRow[] {
  const { initFeatureList, featureList, rollIndex } = featureManager;
  const made = new Set([...featuresOfSelection(), ...selected]);
  return [...initFeatureList, ...featureList.slice(0, rollIndex + 1)].map(feature => ({
    ...featureRow(feature, state, made),
    piece: () => pieceOf(feature),
  }));
}

export const headingOf = (name: string, key: string, isOpen: boolean): TreeRow => ({
  key,
  name,
  depth: 0,
  isOpen,
  isSelected: false,
  isVisible: true,
  piece: () => ({}),
});

const featuresOfSelection = () =>
  new Set<FeatureId | undefined>(selectionManager.selectedElements.map(({ hi }) => hi));

function featureRow(
  feature: Feature,
  state: TreeState,
  made: ReadonlySet<FeatureId | undefined>,
  list = 'feature',
) {
  const key = `${list} ${feature.id}`;
  return {
    key,
    type: feature.type,
    name: feature.name,
    ...(!feature.normal && {
      hasFailed: true,
      detail: feature.type === 'Sketch' ? '草图过约束' : '无法生成',
    }),
    icon: featureIcon(icons[feature.type] ?? feature.type),
    depth: 0,
    isSelected: made.has(feature.id) || state.marked.has(key),
    isSelectedAlone: true,
    isVisible: feature.visible,
  };
}

// ------------------------------------------- what the rows do

function groupPiece(bodies: readonly EntityViewInfo[], kind: string): Piece {
  return {
    setVisible(visible) {
      const entities = bodies.flatMap(({ id }) => entityManager.getEntity(id) ?? []);
      for (const entity of entities) entity.setVisible(visible);
      setAllTypeEntitiesVisible(entities, visible, kind);
    },
  };
}

/** A solid is selected by its faces. */
function bodyPiece({ id, type }: EntityViewInfo): Piece {
  const piece = selecting(() => elementManager.getElementsByEntity(id));
  const select = () => {
    const body = entityManager.getEntity(id);
    if (type !== EntityType.SOLID || !body?.obj3d) piece.select?.();
    else if (body.visible) selectionManager.addSelectBody(facesOf(id), selectedLook(body.obj3d), select);
  };
  return {
    ...piece,
    select,
    hand: type === EntityType.SOLID ? () => eventBus.emit('itemSelected', { entityId: id }) : undefined,
    setVisible(visible) {
      const entity = entityManager.getEntity(id);
      if (!entity) return;
      entity.setVisible(visible);
      setEntityVisible(entity, visible);
    },
  };
}

const facesOf = (id: EntityId) =>
  elementManager.getElementsByEntity(id).filter(element => element.type === ElementType.FACE);

const edits: Partial<Record<string, (feature: Feature) => void>> = {
  MoveFace: feature => editFeature(feature, 'MoveFace'),
  Sketch: ({ id }) => commandServices.sketchService.editSketch(id),
};

export function featurePiece(feature: Feature, hasEye = withEye.has(feature.type)): Piece {
  const elements = () => elementManager.getElementsByFeature(feature);
  const isUsable = !feature.rolledOff && !feature.cover;
  const edit = edits[feature.type];
  return {
    ...selecting(elements),
    edit: edit && feature.canEdit && isUsable && canEdit() ? () => edit(feature) : undefined,
    setVisible:
      hasEye && isUsable
        ? visible => {
            feature.setVisible(visible);
            const entity = entityManager.getEntityByFeatureId(feature.id);
            if (entity) setEntityVisible(entity, visible);
          }
        : undefined,
  };
}

const selecting = (elements: () => readonly Element[]): Piece => ({
  select: () => selectionManager.addMultipleSelectElements(elements().filter(isSelectable)),
  deselect: () => selectionManager.removeMultipleElements(elements()),
});
