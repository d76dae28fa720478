import { Group, type Object3D } from 'three';
import { RenderOrder } from './enums.ts';
import { ModelGroup } from './ModelGroup.ts';

/** The groups of a scene, in the order in which they stand in it. */
export function createSceneGroups() {
  return {
    /** The model. */
    entityGroup: named(new ModelGroup(), 'entityGroup'),
    /** Guides of section planes. */
    clipHelpGroup: new Group(),
    /** Caps of section planes. */
    stencilGroup: new Group(),
    /** Axes of the edited sketch. */
    helperGroup: named(layer(RenderOrder.handle), 'helperGroup'),
    /** Each child carries `handleRef`. */
    handleGroup: named(layer(RenderOrder.handle), 'handleGroup'),
    /** Previews: each child, or each of its children, carries `elementRef`. */
    tempGroup: named(new Group(), 'tempGroup'),
    highlightGroup: named(layer(RenderOrder.highlight), 'highlightGroup'),
    selectGroup: named(layer(RenderOrder.select), 'selectGroup'),
    cmdSelectGroup: named(layer(RenderOrder.select), 'cmdSelectGroup'),
    /** Labels anchored at 3D points. */
    css2DGroup: named(new Group(), 'css2DGroup'),
  };
}
export type SceneGroups = ReturnType<typeof createSceneGroups>;

function named<T extends Group>(group: T, name: string): T {
  group.name = name;
  return group;
}

/**
 * A group whose whole content is drawn at its order. The renderer goes by the innermost group, so groups that are
 * put into it take the order over.
 */
function layer(renderOrder: number): Group {
  const group = new Group();
  group.renderOrder = renderOrder;
  group.addEventListener('childadded', ({ child }) =>
    child.traverse((object: Object3D) => {
      if ('isGroup' in object) object.renderOrder = renderOrder;
    }),
  );
  return group;
}
