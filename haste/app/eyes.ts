// Built into the app for the player: what its users see, and answers that are held back.
import { Vector3 } from 'three';
import { runningCommand } from '../../src/workspace/commands/runningCommand.ts';
import { viewManager } from '../../src/workspace/model/annotations/viewManager.ts';
import { assemblyManager } from '../../src/workspace/model/assembly/assemblyManager.ts';
import { featureManager } from '../../src/workspace/model/features/featureManager.ts';
import { pickElement } from '../../src/workspace/model/pickElement.ts';
import { tweens } from '../../src/workspace/scene/camera/tweens.ts';
import { scene } from '../../src/workspace/scene/currentScene.ts';
import { clippingManager } from '../../src/workspace/scene/effects/ClippingManager.ts';
import { modelLook } from '../../src/workspace/scene/modelLook.ts';
import { entityManager } from '../../src/workspace/scene/registry/entityManager.ts';
import { selectionManager } from '../../src/workspace/scene/registry/selectionManager.ts';
import { sketchMode } from '../../src/workspace/scene/sketchMode.ts';
import { DocumentType } from '../../src/workspace/session/documents/Document.ts';
import { kernel } from '../../src/workspace/session/hub/kernel.ts';
import { opening } from '../../src/workspace/session/opening.ts';
import { unanswered } from '../../src/workspace/session/unanswered.ts';
import { late } from './late.ts';

type Spot = readonly [x: number, y: number];
/** A piece of the model and where it was touched. */
export interface Face {
  readonly id: string;
  readonly at: readonly number[];
}

const canvas = () => document.querySelector<HTMLCanvasElement>('[data-testid=model-view] canvas');

/** What a tap there hits, if nothing lies above the model. */
function faceAt([x, y]: Spot): Face | undefined {
  const view = canvas();
  if (!view || document.elementFromPoint(x, y) !== view) return undefined;
  const { left, top } = view.getBoundingClientRect();
  const place = { locationX: x - left, locationY: y - top };
  const picked = pickElement({ ...place, touches: [place] });
  if (!picked) return undefined;
  const { element, instance, intersect } = picked;
  return {
    id: `${instance?.id ?? ''} ${element.type} ${element.topoId ?? element.id}`,
    at: intersect.point.toArray(),
  };
}

const isSeen = (element: Element) => element.getClientRects().length > 0;
function isReached(element: Element): boolean {
  const { left, top, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(left + width / 3, top + height / 2));
}
const inOrder = (texts: readonly string[]) => [...texts].sort();
const round = (numbers: readonly number[]) =>
  numbers.map(number => Math.round(number * 10) / 10 + 0).join(' ');

/** The name by which a user would call it. Times change from one play to the next. */
function nameOf(element: Element): string {
  const times = [...element.querySelectorAll('time')].map(({ textContent }) => textContent ?? '');
  const text = times.reduce((text, time) => text.replace(time, ''), element.textContent ?? '');
  return (element.getAttribute('aria-label') ?? text).replace(/\s+/g, ' ').trim();
}

export const eyes = {
  late,

  /** Everything is answered and drawn, and nothing moves. */
  isCalm(): boolean {
    const isLoading = canvas() && opening.state.phase === 'loading';
    const isBusy = late.isWaiting || kernel.isChanging || !unanswered.isEmpty || tweens.getAll().length > 0;
    const signs = document.querySelectorAll('[aria-busy=true], [class*=spinner]');
    return (
      !isLoading && !isBusy && ![...signs].some(isSeen) && document.querySelector('[data-place=top]') !== null
    );
  },

  /** Pieces of the model that a finger hits well. */
  faces(): Face[] {
    const { left = 0, top = 0, width = 0, height = 0 } = canvas()?.getBoundingClientRect() ?? {};
    const found: Face[] = [];
    for (let x = left + 30; x < left + width; x += 45)
      for (let y = top + 30; y < top + height; y += 45) {
        const face = faceAt([x, y]);
        const around = [
          [x - 9, y],
          [x + 9, y],
          [x, y - 9],
          [x, y + 9],
        ] as const;
        if (face && around.every(spot => faceAt(spot)?.id === face.id)) found.push(face);
      }
    return found;
  },
  /** Where this piece shows now, if a tap there hits it. */
  spotOf({ id, at: [x, y, z] }: Face): Spot | undefined {
    const { left = 0, top = 0 } = canvas()?.getBoundingClientRect() ?? {};
    const place = scene?.worldToScreen(new Vector3(x, y, z));
    const spot: Spot = [left + (place?.x ?? 0), top + (place?.y ?? 0)];
    return tweens.getAll().length === 0 && faceAt(spot)?.id === id ? spot : undefined;
  },

  /** What can be pressed now. */
  names: (): string[] =>
    [...document.querySelectorAll('button:enabled, [role=menuitem], [role=tab]')].filter(isSeen).map(nameOf),

  /** The rows of the model's tree, and whether they are selected. */
  rows: (): (readonly [name: string, isSelected: boolean])[] =>
    [...document.querySelectorAll('section li button[aria-pressed]')]
      .filter(isSeen)
      .map(row => [nameOf(row), row.getAttribute('aria-pressed') === 'true']),
  /** What comments say, and what can be done with them. */
  comments: (): (readonly [text: string, buttons: readonly string[]])[] =>
    [...document.querySelectorAll('article')].map(comment => {
      const [text = '', ...buttons] = [...comment.querySelectorAll('button')].map(nameOf);
      return [text, buttons];
    }),
  /** What a finger reaches in the list of projects, folders or documents. */
  listed: (): string[] =>
    [...document.querySelectorAll('li, [data-route=DocumentList] button')]
      .filter(row => row.querySelector('time') && isReached(row))
      .map(row => row.querySelector('[class*=name], [class*=title]')?.textContent?.trim() ?? '')
      .filter((name, _, all) => all.filter(other => other === name).length === 1),
  /** Goes to the end of each list, where more rows may come in, and says how long they are. */
  readOn(): string {
    const lists = [...document.querySelectorAll('[data-place=top] [class*=scroller]')].filter(
      list => getComputedStyle(list).visibility === 'visible',
    );
    for (const list of lists) list.scrollTop = list.scrollHeight;
    return String(lists.map(({ scrollHeight }) => scrollHeight));
  },
  /** Where the user is. */
  place(): string {
    if (canvas()) return opening.state.type === DocumentType.AssemblyDocument ? 'assembly' : 'part';
    return document.querySelector('[data-place=top]')?.getAttribute('data-route') ?? '';
  },

  /** What is switched on or typed. */
  marks(): string[] {
    const on = document.querySelectorAll(
      '[aria-pressed=true], [aria-expanded=true], [aria-selected=true], [data-chosen=true], input:checked',
    );
    const fields = document.querySelectorAll<HTMLInputElement>('textarea, input:not([type=checkbox])');
    return [
      ...[...on].filter(isSeen).map(element => `on: ${nameOf(element)}`),
      ...[...fields].filter(isSeen).flatMap(({ value }) => (value ? `typed: ${value}` : [])),
    ];
  },

  /** What everybody sees of the open document. */
  model() {
    const told = ({ name, visible }: { name: string; visible: boolean }) =>
      `${name}${visible ? '' : ' hidden'}`;
    const { featureList, initFeatureList } = featureManager;
    return {
      bodies: inOrder(
        entityManager.entityList.map(({ type, topoId, visible }) =>
          told({ name: `${type} ${topoId}`, visible }),
        ),
      ),
      instances: inOrder(assemblyManager.instances.filter(({ parent }) => !parent).map(told)),
      features: [...initFeatureList, ...featureList].map(told),
      views: viewManager.customViews.map(({ viewName }) => viewName),
    };
  },
  /** What only this user sees of it, and no reload keeps. */
  own() {
    const { isShown, planes, choice } = clippingManager.state;
    const { selectedElements, selectedInstanceElements } = selectionManager;
    const view = scene?.cameraTransition.view;
    return {
      inside: inOrder(
        assemblyManager.instances.map(
          ({ name, visible, transparent }) => `${name} ${visible} ${transparent}`,
        ),
      ),
      lost: opening.state.lost,
      tool: runningCommand.state.tool,
      isSketching: sketchMode.active,
      mode: modelLook.state.renderMode,
      selected: inOrder([
        ...selectedElements.map(({ type, topoId, id }) => `${type} ${topoId ?? id}`),
        ...selectedInstanceElements.map(({ instance }) => instance.name),
      ]),
      section: planes.map(
        ({ name, negated, frame }) => `${isShown} ${choice.kind} ${name} ${negated} ${round(frame.elements)}`,
      ),
      from: view && round(view.position.clone().sub(view.target).normalize().toArray()),
    };
  },
};

export type Eyes = typeof eyes;
Object.assign(window, { eyes });
