import { Refusal } from '../../../common/httpClient.ts';
import { pause } from '../../../common/pause.ts';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { FaceElement } from '../../model/elements/FaceElement.ts';
import type { PickedBody } from '../../model/pickElement.ts';
import { clippingManager, type PlaneId } from '../../scene/effects/ClippingManager.ts';
import { doubleTapTime } from '../../scene/gestures/canvasGestures.ts';
import { KernelCommands } from '../../session/hub/KernelCommand.ts';
import { kernel } from '../../session/hub/kernel.ts';
import { frameOfFace } from './faceFrame.ts';

/**
 * The kernel knows where a face lies. Its plane has stood in the section since the tap, and takes its place there whatever
 * the user has done since: he may have turned it round, kept the section or hidden it.
 */
export async function placeFace(id: PlaneId, { element, instance }: PickedBody): Promise<void> {
  const find = () => clippingManager.state.planes.find(plane => plane.id === id && !plane.isPlaced);
  const { queryAttribute, getTopoIdFromId } = KernelCommands;
  const question = [queryAttribute(element.id, instance?.id), getTopoIdFromId(element.id, instance?.id)];
  const [{ outcome, replies: [reply, named] = [] }] = await Promise.all([
    kernel.ask('attribute', question, () => !!find()),
    // The finger may already be on its way to the next face. A cut that came sooner would take that away from under it.
    pause(doubleTapTime),
  ]);
  const plane = find();
  if (!plane) return;
  const others = clippingManager.state.planes.filter(other => other !== plane);
  const lastingId = ModelDataReader.getIdDataValue(named)?.TopoId || id;
  const on = element instanceof FaceElement ? element.points[0] : undefined;
  const start = reply && frameOfFace(reply, instance, on);
  // A load gives faces other ids, so the section may have this one already.
  if (start && !others.some(other => other.lastingId === lastingId)) {
    const frame = start.clone().multiply(plane.frame);
    const placed = { ...plane, lastingId, start, frame, isPlaced: true };
    const { planes } = clippingManager.state;
    clippingManager.change({ planes: planes.map(other => (other === plane ? placed : other)) });
    return;
  }
  // The user has kept a section that now gets no plane at all.
  if (others.length === 0 && runningCommand.state.tool !== 'SectionalView') clippingManager.dispose();
  else clippingManager.change({ planes: others });
  if (!start && outcome !== 'dropped')
    throw new Refusal(ModelDataReader.getDescription(ModelDataReader.getError(reply)));
}
