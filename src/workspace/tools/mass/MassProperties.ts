import { eventBus } from '../../../common/eventBus.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import type { ElementInfo } from '../../commands/elementInfo/ElementInfo.ts';
import { makeEntityInfo, makeInstanceInfo } from '../../commands/elementInfo/elementInfoBuilder.ts';
import { explainTap } from '../../commands/picks/refuseMesh.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { instanceTreeView } from '../../model/assembly/instanceTreeView.ts';
import { pickBody, pickedBodyId } from '../../model/pickElement.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { ElementView } from '../../scene/types.ts';
import { whileOpen } from '../../scene/workspaceLife.ts';
import { kernel } from '../../session/hub/kernel.ts';
import { userOptionManager } from '../units/userOptionManager.ts';
import { massOptions } from './massOptions.ts';
import { massQuestion } from './massQuestion.ts';

/** In millimetres. */
export interface Mass {
  BaryCenter: ArrayLike<number>;
  Area: number;
  Volume: number;
}

interface State {
  /** Bodies or instances, or the whole document. */
  listed: readonly ElementInfo[] | 'document';
  includeHidden: boolean;
  /** Undefined as long as the kernel hasn't answered. */
  mass?: Mass | undefined;
}

const weightless: Mass = { Volume: 0, Area: 0, BaryCenter: [0, 0, 0] };

const nothing: State = { listed: [], includeHidden: false };
/** What the panel showed last. It shows that again until the document closes. */
let latest = nothing;

/** Bodies show by their edges that they are listed. A mesh has none. */
const isMark = ({ type }: ElementView) => type === ElementType.EDGE || type === ElementType.MESH;

/** Weighs what the user has listed. Taps add to the list. */
export class MassProperties extends LiveState<State> {
  /** The parameters of the last question. */
  private asked: string | null | undefined;

  constructor() {
    super(latest);
    if (latest === nothing)
      whileOpen(() => {
        latest = nothing;
      });
    runningCommand.handOver({ takeBack: () => false, isLooking: true });
    userOptionManager.getUserOption();
    massOptions().load();
    runningCommand.whileRunning(claimGestures('tool', { tap: this.tap, target: pickedBodyId }));
    runningCommand.whileRunning(
      eventBus.on('itemSelected', ({ entityId, instanceId }) => this.toggle(infoOf(entityId, instanceId))),
    );
    runningCommand.whileRunning(eventBus.on('modelChanged', () => this.followModel()));
    runningCommand.whileRunning(instanceTreeView.subscribe(() => this.followSight()));
    runningCommand.whileRunning(() => kernel.drop('weigh'));
    this.followModel();
  }

  takeDocument(): void {
    if (this.state.listed !== 'document' || !this.state.mass) this.list('document');
  }

  /** Hidden bodies count only with the whole document. */
  toggleHidden(): void {
    this.set({ includeHidden: !this.state.includeHidden });
    this.list('document');
  }

  remove(info?: ElementInfo): void {
    const { listed } = this.state;
    this.list(info && listed !== 'document' ? listed.filter(other => other !== info) : []);
  }

  private readonly tap = (event: GestureEvent): boolean => {
    const { instance, element } = pickBody(event) ?? {};
    if (!element) explainTap(event);
    const info = infoOf(element?.entityId, instance?.id);
    if (!info || (!instance && info.type !== EntityType.SOLID)) return true;
    if (!this.find(info)) this.add(info);
    // The last question got no answer.
    else if (!this.state.mass) this.weigh();
    return true;
  };

  private toggle(info?: ElementInfo): void {
    const known = info && this.find(info);
    if (known) this.remove(known);
    else if (info) this.add(info);
  }

  private find(info: ElementInfo): ElementInfo | undefined {
    const { listed } = this.state;
    if (listed === 'document') return;
    return listed.find(({ id, instanceId }) => id === info.id && instanceId === info.instanceId);
  }

  private add(info: ElementInfo): void {
    const { listed } = this.state;
    this.list([...(listed === 'document' ? [] : listed), info]);
  }

  /** A co-editor or an undo may have changed, renamed or taken away what is listed. */
  private followModel(): void {
    const { listed } = this.state;
    this.list(
      listed === 'document' ? listed : listed.flatMap(({ id, instanceId }) => infoOf(id, instanceId) ?? []),
    );
  }

  private list(listed: State['listed']): void {
    this.set({ listed });
    const { includeHidden } = this.state;
    latest = { listed, includeHidden };
    this.select();
    this.weigh();
  }

  /** The list is shown in the model by the edges of what it holds, as far as that isn't hidden. */
  private select(): void {
    const { listed } = this.state;
    inOneStep(() => {
      selectionManager.clearSelections();
      for (const { id = '', instanceId = '' } of listed === 'document' ? [] : listed) {
        for (const instance of assemblyManager.getInstance(instanceId)?.subtree() ?? [])
          for (const element of (instance.visible && instance.protoRef?.elementMap.values()) || [])
            if (isMark(element)) selectionManager.addSelectInstanceElement(element, instance, null);
        for (const element of instanceId ? [] : elementManager.getElementsByEntity(id))
          if (isMark(element) && element.active) selectionManager.addSelectElement(element, true);
      }
    });
    scene?.render();
  }

  private async weigh(): Promise<void> {
    const { listed, includeHidden } = this.state;
    const question = massQuestion(listed, includeHidden);
    this.asked = question?.Config;
    // The old figures belong to another list or to an earlier model.
    this.set({ mass: question ? undefined : weightless });
    if (!question) {
      kernel.drop('weigh');
      return;
    }
    const { reply } = await kernel.ask('weigh', [question]);
    if (!reply) return;
    const mass = ModelDataReader.getData<'MassPropertyData'>(reply) as Mass | undefined;
    // What can't be weighed leaves the list.
    if (mass) this.set({ mass });
    else this.remove();
  }

  /** The user may show or hide something meanwhile. */
  private followSight(): void {
    const { listed, includeHidden } = this.state;
    if (massQuestion(listed, includeHidden)?.Config !== this.asked) this.weigh();
  }
}

function infoOf(entityId?: ElementInfo['id'], instanceId?: string): ElementInfo | undefined {
  if (instanceId === undefined) return makeEntityInfo(entityId);
  const instance = assemblyManager.getInstance(instanceId);
  return instance && makeInstanceInfo(instance);
}
