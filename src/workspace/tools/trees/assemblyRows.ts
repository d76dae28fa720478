// The rows of an assembly: its instances as a tree, what mates them, and its features.
import { eventBus } from '../../../common/eventBus.ts';
import { featureIcon } from '../../commands/featureIcon.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import type { Instance } from '../../model/assembly/Instance.ts';
import {
  type InstanceViewInfo,
  instanceTreeView,
  type MateViewInfo,
} from '../../model/assembly/instanceTreeView.ts';
import { detailsOf } from '../../model/assembly/PartDetails.ts';
import { renderGroupController } from '../../model/assembly/renderGroupController.ts';
import { type ViewOption, viewOptions } from '../../model/assembly/viewOptions.ts';
import type { Feature } from '../../model/features/Feature.ts';
import { ElementType } from '../../scene/enums.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { featurePiece, featureRows, headingOf } from './partRows.ts';
import { selectedLook } from './selectedLook.ts';
import type { Piece, TreeRow, TreeState } from './TreeRow.ts';
import { setAllInstancesVisible, setInstanceVisible } from './visibility.ts';

const { FACE, MESH } = ElementType;

export function assemblyRows(state: TreeState): TreeRow[] {
  const { instanceTree, mateFeatures } = instanceTreeView.state;
  const selected = new Set(selectionManager.selectedInstanceElements.map(({ instance }) => instance.id));
  if (selected.size > 0) addWhole(instanceTree, selected);
  const instances = {
    ...headingOf(`实例(${instanceTree.length})`, 'instances', !state.toggled.has('instances')),
    isVisible: instanceTree.some(({ visible }) => visible),
    piece: () => (instanceTree.length > 0 ? allInstances : {}),
  };
  // If the user has selected mates here, only these are marked. Otherwise it is the mates of all selected instances.
  const mated = [...state.marked].some(key => key.startsWith(mateKey)) ? new Set<string>() : selected;
  const mates = headingOf('配合', 'mates', !state.toggled.has('mates'));
  const features = headingOf('特征', 'features', !state.toggled.has('features'));
  return [
    instances,
    ...(instances.isOpen ? instanceRows(instanceTree, state, selected) : []),
    mates,
    ...(mates.isOpen ? mateFeatures.map(mate => mateRow(mate, state, mated)) : []),
    features,
    ...(features.isOpen ? assemblyFeatureRows(state, selected) : []),
  ];
}

type Ids = ReadonlySet<string>;

/** Adds each sub-assembly whose instances are all selected. Tells whether all of the given ones are. */
function addWhole(infos: readonly InstanceViewInfo[], selected: Set<string>): boolean {
  let isWhole = true;
  for (const { id, children } of infos) {
    if (children.length > 0 && addWhole(children, selected)) selected.add(id);
    isWhole &&= selected.has(id);
  }
  return isWhole;
}

function instanceRows(infos: readonly InstanceViewInfo[], state: TreeState, selected: Ids): TreeRow[] {
  const { expanded } = instanceTreeView.state;
  const rows: TreeRow[] = [];
  const chosen = onlyOne(selected);
  const add = (info: InstanceViewInfo, depth: number) => {
    const { id, name, visible, transparent, children, status } = info;
    const key = `instance ${id}`;
    const isOpen = children.length > 0 ? expanded.has(id) : undefined;
    rows.push({
      key,
      type: children.length > 0 ? 'Assembly' : 'Part',
      name,
      icon: `documents/${children.length > 0 ? 'assembly' : 'part'}.png`,
      depth,
      isOpen,
      toggle: () => instanceTreeView.toggle(id),
      isSelected: selected.has(id) || state.marked.has(key),
      isVisible: visible,
      isTransparent: transparent,
      piece: () => (status === 'Unloaded' ? {} : instancePiece(id)),
    });
    if (id === chosen?.id) rows.push(...switchRow(chosen));
    if (isOpen) for (const child of children) add(child, depth + 1);
  };
  for (const info of infos) add(info, 0);
  return rows;
}

/** The selected instance if there is just one, be it with all that sits in it. */
function onlyOne(selected: Ids): Instance | undefined {
  let only: Instance | undefined;
  for (const id of selected) {
    const instance = assemblyManager.getInstance(id);
    if (!instance || selected.has(instance.parent?.id ?? '')) continue;
    if (only) return undefined;
    only = instance;
  }
  return only;
}

const optionNames: Readonly<Record<ViewOption, string>> = {
  showDimension: '标注',
  showSketch: '草图',
  showDatumPlanes: '基准面',
  showDatumLines: '基准线',
};

/** Switches for what the instance's part has besides its bodies. */
function switchRow(instance: Instance): TreeRow[] {
  const { id, protoRef, viewOption } = instance;
  const switches = viewOptions
    .filter(option => protoRef && detailsOf(protoRef, option).length > 0)
    .map(option => ({
      name: optionNames[option],
      isOn: viewOption[option],
      toggle: () => toggleOption(instance, option),
    }));
  if (switches.length === 0) return [];
  return [{ ...headingOf('', `details ${id}`, false), switches }];
}

function toggleOption(instance: Instance, option: ViewOption): void {
  const { protoRef, viewOption } = instance;
  if (!protoRef) return;
  if (viewOption[option])
    for (const { elementList } of detailsOf(protoRef, option))
      for (const id of elementList) selectionManager.removeSelectInstanceElement(id, instance.id);
  change([instance], () => instance.setViewOption(option, !viewOption[option]));
}

const mateKey = 'mate ';

function mateRow(mate: MateViewInfo, state: TreeState, selected: Ids): TreeRow {
  const { id, mateIndex, name, type, moveInstance, refInstance, moveInstanceName, refInstanceName } = mate;
  const key = `${mateKey}${id}/${mateIndex}`;
  return {
    key,
    type,
    name,
    detail: `[${moveInstanceName},${refInstanceName}]`,
    icon: featureIcon(type),
    depth: 0,
    isSelected: state.marked.has(key) || selected.has(moveInstance) || selected.has(refInstance),
    isVisible: true,
    piece: () => (moveInstance || refInstance ? matePiece(mate) : {}),
  };
}

/** Selecting a feature selects the instances that it has inserted, except for the default planes. */
function assemblyFeatureRows(state: TreeState, selected: Ids): TreeRow[] {
  const inserting = [...selected].flatMap(id => assemblyManager.getInstance(id)?.featureId ?? []);
  const pieceOf = (feature: Feature): Piece =>
    feature.type === 'DatumPlane'
      ? featurePiece(feature)
      : instancesPiece(() => topInstances().filter(({ featureId }) => featureId === feature.id));
  return featureRows(state, inserting, pieceOf).map(row => ({ ...row, isSelectedAlone: false }));
}

// ------------------------------------------- what the rows do

const topInstances = () => assemblyManager.instanceTree ?? [];

function change(instances: readonly Instance[], work: (instance: Instance) => void): void {
  for (const instance of instances) {
    work(instance);
    renderGroupController.modifyInstance(instance);
  }
  instanceTreeView.generateTreeView();
}

const allInstances: Piece = {
  setVisible(visible) {
    change(topInstances(), instance => instance.setVisible(visible));
    setAllInstancesVisible(visible);
  },
};

function instancePiece(id: string): Piece {
  const instances = () => [assemblyManager.getInstance(id) ?? []].flat();
  return {
    ...instancesPiece(instances),
    hand: () => eventBus.emit('itemSelected', { instanceId: id }),
    setTransparent: transparent => change(instances(), instance => instance.setTransparent(transparent)),
    setVisible: visible =>
      change(instances(), instance => {
        instance.setVisible(visible);
        // An instance that sits in another one is hidden for this user alone.
        if (!instance.parent) setInstanceVisible(instance, instance.visible);
      }),
  };
}

function instancesPiece(tops: () => readonly Instance[]): Piece {
  const instances = () => tops().flatMap(top => [...top.subtree()]);
  return {
    select() {
      for (const { id } of instances()) selectWhole(id);
    },
    deselect: () => selectionManager.removeSelectInstances(instances()),
  };
}

function selectWhole(id: string): void {
  const instance = assemblyManager.getInstance(id);
  if (!instance?.visible || !instance.protoRef) return;
  const { elementMap, obj3d } = instance.protoRef;
  const surfaces = [...elementMap.values()].filter(({ type }) => type === FACE || type === MESH);
  const look = selectedLook(obj3d, instance.transparent);
  selectionManager.addSelectInstance(instance, surfaces, look, () => selectWhole(id));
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
