// A tool as small as one can be: a datum plane at a distance from a face or another plane.
import { Vector3 } from 'three';
import { LiveState, useLive } from '../../src/common/LiveState.ts';
import { addHandle } from '../../src/workspace/commands/addHandle.ts';
import { changeFeature } from '../../src/workspace/commands/changeDocument.ts';
import { CommandSheet } from '../../src/workspace/commands/panel/CommandSheet.tsx';
import { NumberField } from '../../src/workspace/commands/panel/NumberField.tsx';
import { PickField } from '../../src/workspace/commands/panel/PickField.tsx';
import { filterElementInfo } from '../../src/workspace/commands/picks/filterRules.ts';
import { PickSlots } from '../../src/workspace/commands/picks/PickSlots.ts';
import { previewChange } from '../../src/workspace/commands/previewChange.ts';
import { runningCommand } from '../../src/workspace/commands/runningCommand.ts';
import { HandleFactory } from '../../src/workspace/handles/HandleFactory.ts';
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
    runningCommand.whileRunning(this.picks.subscribe(this.preview));
    this.picks.takeSelection();
    addHandle(this.handle);
    this.setDistance(20);
    this.handle.setVisible(true);
  }

  get isComplete(): boolean {
    return this.picks.state.picked.plane.length === 1 && this.state.distance !== null;
  }

  setDistance(distance: number | null): void {
    this.set({ distance });
    const [direction, normal] = [new Vector3(0, 1, 0), new Vector3(0, 0, 1)];
    this.handle.place({ origin: new Vector3(), direction, normal, value: distance ?? 0 });
    this.preview();
  }

  confirm(): void {
    changeFeature([this.command('createDatumPlane')]);
  }

  private readonly preview = () => {
    if (this.isComplete) previewChange([this.command('previewDatumPlane')]);
  };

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
