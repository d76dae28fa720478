// The rows of an assembly: its instances as a tree, what mates them, and its features.
import { featureIcon } from '../../commands/featureIcon.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import type { Instance } from '../../model/assembly/Instance.ts';
import {
  type InstanceViewInfo,
  instanceTreeView,
  type MateViewInfo,
} from '../../model/assembly/instanceTreeView.ts';
import { renderGroupController } from '../../model/assembly/renderGroupController.ts';
import type { Feature } from '../../model/features/Feature.ts';
import { ElementType } from '../../scene/enums.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { FeatureId } from '../../scene/types.ts';
import { featurePiece, featureRows } from './partRows.ts';
import type { Piece, TreeRow, TreeState } from './TreeRow.ts';
import { setInstanceVisible } from './visibility.ts';

export function assemblyRows(state: TreeState): TreeRow[] {
  const { instanceTree, mateFeatures } = instanceTreeView.state;
  const selected = new Set(selectionManager.selectedInstanceElements.map(({ instance }) => instance.id));
  return [
    ...section(state, 'instances', `实例(${instanceTree.length})`, () =>
      instanceRows(instanceTree, state, selected),
    ),
    ...section(state, 'mates', '配合', () => mateFeatures.map(mate => mateRow(mate, state, selected))),
    ...section(state, 'features', '特征', () => assemblyFeatureRows(state, selected)),
  ];
}

/** All are open at first. */
function section(state: TreeState, key: string, name: string, rows: () => TreeRow[]): TreeRow[] {
  const isOpen = !state.toggled.has(key);
  const heading = { key, name, depth: 0, isOpen, isSelected: false, isVisible: true };
  return isOpen ? [heading, ...rows()] : [heading];
}

type Ids = ReadonlySet<string>;

function instanceRows(infos: readonly InstanceViewInfo[], state: TreeState, selected: Ids): TreeRow[] {
  const { expanded } = instanceTreeView.state;
  const rows: TreeRow[] = [];
  const add = (info: InstanceViewInfo, depth: number) => {
    const { id, name, visible, transparent, children, status } = info;
    const key = `instance ${id}`;
    const isOpen = children.length > 0 ? expanded.has(id) : undefined;
    rows.push({
      key,
      name,
      icon: `documents/${children.length > 0 ? 'assembly' : 'part'}.png`,
      depth,
      isOpen,
      toggle: () => instanceTreeView.toggle(id),
      isSelected: selected.has(id) || state.marked.has(key),
      isVisible: visible,
      isTransparent: transparent,
      piece: status === 'Unloaded' ? undefined : instancePiece(id),
    });
    if (isOpen) for (const child of children) add(child, depth + 1);
  };
  for (const info of infos) add(info, 0);
  return rows;
}

/** The mates of what is selected in the model are marked, or just the one that was selected here. */
function mateRow(mate: MateViewInfo, state: TreeState, selected: Ids): TreeRow {
  const { id, mateIndex, name, type, moveInstance, refInstance, moveInstanceName, refInstanceName } = mate;
  const key = `mate ${id}/${mateIndex}`;
  const holdsSelected = selected.has(moveInstance) || selected.has(refInstance);
  return {
    key,
    name,
    detail: `[${moveInstanceName},${refInstanceName}]`,
    icon: featureIcon(type),
    depth: 0,
    isSelected: state.marked.size > 0 ? state.marked.has(key) : holdsSelected,
    isVisible: true,
    piece: moveInstance || refInstance ? matePiece(mate) : undefined,
  };
}

/** A feature stands for the instances that it has inserted. */
function assemblyFeatureRows(state: TreeState, selected: Ids): TreeRow[] {
  const insertedBy = (id: FeatureId) =>
    (assemblyManager.instanceTree ?? []).filter(({ featureId }) => featureId === id);
  const pieceOf = (feature: Feature): Piece =>
    feature.type === 'DatumPlane' ? featurePiece(feature) : instancesPiece(() => insertedBy(feature.id));
  const made = [...selected].map(id => assemblyManager.getInstance(id)?.featureId);
  return featureRows(state, pieceOf, made).map(row => ({ ...row, isSelectedAlone: false }));
}

// ------------------------------------------- what the rows do

function instancePiece(id: string): Piece {
  const change = (work: (instance: Instance) => void) => {
    const instance = assemblyManager.getInstance(id);
    if (!instance) return;
    work(instance);
    renderGroupController.modifyInstance(instance);
    instanceTreeView.generateTreeView();
  };
  return {
    ...instancesPiece(() => [assemblyManager.getInstance(id) ?? []].flat()),
    setTransparent: transparent => change(instance => instance.setTransparent(transparent)),
    setVisible: visible =>
      change(instance => {
        instance.setVisible(visible);
        // What sits in another one is hidden for this user alone.
        if (!instance.parent) setInstanceVisible(instance, instance.visible);
      }),
  };
}

function instancesPiece(instances: () => readonly Instance[]): Piece {
  return {
    select() {
      for (const [instance, element] of facesOf(instances()))
        selectionManager.addSelectInstanceElement(element, instance, null);
    },
    deselect() {
      const ids = new Set(instances().flatMap(instance => [...instance.subtree()].map(({ id }) => id)));
      for (const { instance, element } of selectionManager.selectedInstanceElements)
        if (ids.has(instance.id)) selectionManager.removeSelectInstanceElement(element.id, instance.id);
    },
  };
}

function* facesOf(instances: readonly Instance[]) {
  for (const top of instances)
    for (const instance of top.subtree())
      for (const element of (instance.visible && instance.protoRef?.elementMap.values()) || [])
        if (element.type === ElementType.FACE) yield [instance, element] as const;
}

function matePiece({ moveInstance, moveElement, refInstance, refElement }: MateViewInfo): Piece {
  const ends = [
    [moveInstance, moveElement],
    [refInstance, refElement],
  ] as const;
  return {
    select() {
      for (const [instanceId, elementId] of ends) {
        const instance = assemblyManager.getInstance(instanceId);
        const element = assemblyManager.getElement(elementId, instanceId);
        if (instance?.visible && element) selectionManager.addSelectInstanceElement(element, instance, null);
      }
    },
    deselect() {
      for (const [instanceId, elementId] of ends)
        selectionManager.removeSelectInstanceElement(elementId, instanceId);
    },
  };
}
