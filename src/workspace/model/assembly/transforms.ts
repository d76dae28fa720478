import { ModelDataReader, type Node, type Numbers } from '../../../modeldata/reader/ModelDataReader.ts';

export type InstancePlace = readonly [instanceId: string, place: Numbers];

/** Where a mate or a move would put instances. There is one list for each of its steps. */
export function transformsOf(preview: Node<'SerializePreviewData'> | undefined): InstancePlace[][] {
  const steps = ModelDataReader.getTransformDataObjArray(preview) ?? [];
  return steps.map(step =>
    (ModelDataReader.getTransformInstanceObjArray(step) ?? []).flatMap(entry => {
      const id = ModelDataReader.getkey(entry) ?? '';
      const place = ModelDataReader.getvalueArray(entry, id);
      return place ? [[id, place] as const] : [];
    }),
  );
}

/** Where instances end that a command moves along a path. */
export function endsOf(preview: Node<'SerializePreviewData'> | undefined): InstancePlace[] {
  const steps = ModelDataReader.getAnimationDataObjArray(preview) ?? [];
  return steps.flatMap(step =>
    (ModelDataReader.getAnimationInstanceObjArray(step) ?? []).flatMap(entry => {
      const id = ModelDataReader.getkey(entry) ?? '';
      const place = ModelDataReader.getvalueObjMatInforDataArray(entry, id)?.at(-1);
      return place ? [[id, place] as const] : [];
    }),
  );
}
