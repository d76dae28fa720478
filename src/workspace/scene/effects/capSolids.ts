import type { Matrix4, Object3D } from 'three';
import { Colors } from '../colors.ts';
import { EntityType } from '../enums.ts';
import { type FaceMesh, isFaceMesh } from '../merging/faceMesh.ts';
import { modelServices } from '../modelServices.ts';
import { entityManager } from '../registry/entityManager.ts';
import type { Proto } from '../types.ts';
import type { CutChoice } from './CutChoice.ts';
import type { MergedFaces } from './MergedFaces.ts';
import type { CapColor, Solid } from './SectionCaps.ts';

/** The closed bodies among what is cut, by their colour or all together. Only they have an inside. */
export function solidsOf(
  objects: readonly Object3D[],
  choice: CutChoice,
  byColor: boolean,
  faces: MergedFaces,
): CapColor[] {
  const bodies = new Map<number | undefined, FaceMesh[]>();
  for (const { entityId, children } of objects) {
    if (entityId === undefined || entityManager.getEntity(entityId)?.type !== EntityType.SOLID) continue;
    const meshes = children.filter(isFaceMesh);
    const color = byColor ? bodyColor(meshes) : undefined;
    const same = bodies.get(color) ?? [];
    bodies.set(color, same);
    same.push(...meshes);
  }
  const geometries = faces.of([...bodies.values()].map(meshes => meshes.map(({ geometry }) => geometry)));
  const solids = new Map<number | undefined, Solid[]>();
  for (const [i, color] of [...bodies.keys()].entries())
    solids.set(
      color,
      [geometries[i]].flatMap(geometry => (geometry ? { geometry } : [])),
    );

  const parts = placedParts(choice);
  const color = byColor ? Colors.ENTITY.DEFAULT : undefined;
  if (parts.length > 0) solids.set(color, [...(solids.get(color) ?? []), ...parts]);
  return [...solids].map(([color, solids]) => ({ color, solids }));
}

/** Some faces may have a colour of their own. */
function bodyColor(meshes: readonly FaceMesh[]): number | undefined {
  const mesh = meshes.findLast(({ colored }) => !colored) ?? meshes[0];
  return mesh?.material0.color.getHex();
}

function placedParts(choice: CutChoice): Solid[] {
  const places = new Map<Proto, Matrix4[]>();
  for (const instance of modelServices.assemblyManager.instances) {
    const { protoRef, visible } = instance;
    if (!protoRef || !visible || !choice.cutsInstance(instance)) continue;
    const known = places.get(protoRef) ?? [];
    places.set(protoRef, known);
    known.push(instance.getMatrixWorld());
  }
  return [...places].flatMap(([proto, places]) => {
    const geometry = proto.buildFaceTemplatesWithoutShell();
    return geometry ? { geometry, places } : [];
  });
}
