// A tool as small as one can be: a datum plane at a distance from a face or another plane.
import { LiveState, useLive } from '../../src/common/LiveState.ts';
import { addHandle } from '../../src/workspace/commands/addHandle.ts';
import { changeFeature } from '../../src/workspace/commands/changeDocument.ts';
import { CommandSheet } from '../../src/workspace/commands/panel/CommandSheet.tsx';
import { NumberField } from '../../src/workspace/commands/panel/NumberField.tsx';
import { PickField } from '../../src/workspace/commands/panel/PickField.tsx';
import { filterElementInfo } from '../../src/workspace/commands/picks/filterRules.ts';
import { PickSlots } from '../../src/workspace/commands/picks/PickSlots.ts';
import { dropPreview, previewChange } from '../../src/workspace/commands/previewChange.ts';
import { runningCommand } from '../../src/workspace/commands/runningCommand.ts';
import { HandleFactory } from '../../src/workspace/handles/HandleFactory.ts';
import { placeOnPlane } from '../../src/workspace/handles/placeOnPlane.ts';
import { ElementType, GeomType } from '../../src/workspace/scene/enums.ts';
import { KernelCommand } from '../../src/workspace/session/hub/KernelCommand.ts';

const { FACE, DATUMPLANE } = ElementType;

export class DatumPlane extends LiveState<{ distance: number | null }> {
  readonly picks = new PickSlots({
    plane: {
      title: '参考面',
      maxCount: 1,
      pickPriority: [FACE, DATUMPLANE],
      filterRules: [filterElementInfo(GeomType.PLANE)],
    },
  });

  private readonly handle = HandleFactory.drag({
    title: '距离',
    onChange: distance => this.setDistance(distance),
  });

  constructor() {
    super({ distance: 20 });
    runningCommand.announce();
    addHandle(this.handle);
    runningCommand.whileRunning(this.picks.subscribe(() => this.show()));
    this.picks.takeSelection();
  }

  get isComplete(): boolean {
    return this.picks.state.picked.plane.length === 1 && this.state.distance !== null;
  }

  setDistance(distance: number | null): void {
    this.set({ distance });
    this.show();
  }

  confirm(): void {
    changeFeature([this.command('createDatumPlane')], '基准面');
  }

  /** The preview and the handle follow what is picked and how far the new plane lies from it. */
  private show(): void {
    const [plane] = this.picks.state.picked.plane;
    const place = plane && placeOnPlane(plane);
    if (place) this.handle.place({ ...place, value: this.state.distance ?? 0 });
    this.handle.setVisible(place !== undefined);
    if (this.isComplete) previewChange([this.command('previewDatumPlane')]);
    else dropPreview();
  }

  private command(type: string): KernelCommand {
    const [plane] = this.picks.state.picked.plane;
    return new KernelCommand(type, 0, { FaceId: plane?.id, Distance: this.state.distance });
  }
}

export function DatumPlanePanel({ command }: { command: DatumPlane }) {
  const { distance } = useLive(command);
  useLive(command.picks);
  return (
    <CommandSheet title="基准面" incomplete={!command.isComplete} onConfirm={() => command.confirm()}>
      <PickField picks={command.picks} slot="plane" />
      <NumberField label="距离" unit="mm" value={distance} onChange={value => command.setDistance(value)} />
    </CommandSheet>
  );
}

/** The same tool, but it asks first. */
export function CarefulPanel({ command }: { command: DatumPlane }) {
  return (
    <CommandSheet
      title="基准面"
      question={{ title: '警告', text: '是否继续？' }}
      onConfirm={() => command.confirm()}
    >
      <PickField picks={command.picks} slot="plane" />
    </CommandSheet>
  );
}
