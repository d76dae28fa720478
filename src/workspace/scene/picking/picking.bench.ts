import { Raycaster, Vector2, Vector3 } from 'three';
import type { Figure } from '../../../../scripts/figure.ts';
import { ownTime } from '../../../../scripts/ownTime.ts';
import { setScene } from '../currentScene.ts';
import { elementManager } from '../registry/elementManager.ts';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import { edge, face, type TestElement, vertex } from '../registry/testModel.ts';
import { setLayout } from '../viewportLayout.ts';
import { WorkspaceScene } from '../WorkspaceScene.ts';

const side = 71;

/** 5,041 faces of 200 triangles, each with two edges and a vertex. */
function body(): TestElement[] {
  const elements: TestElement[] = [];
  for (let x = 0; x < side; x++) {
    for (let y = 0; y < side; y++) {
      const height = 20 * Math.sin(x * 0.3);
      const corner = new Vector3(x * 10, y * 10, height);
      const square = face(`f${x},${y}`, height, 10, 10);
      square.obj3d?.position.set(x * 10 + 5, y * 10 + 5, 0);
      square.obj3d?.updateMatrixWorld();
      elements.push(
        square,
        edge(`x${x},${y}`, corner, corner.clone().setX(x * 10 + 10)),
        edge(`y${x},${y}`, corner, corner.clone().setY(y * 10 + 10)),
        vertex(`v${x},${y}`, corner),
      );
    }
  }
  return elements;
}

function scan(): TestElement[] {
  const large = face('scan', 0, side * 10, 707);
  large.obj3d?.position.set(side * 5, side * 5, 0);
  large.obj3d?.updateMatrixWorld();
  return [large];
}

const aims = Array.from({ length: 40 }, (_, i) => new Vector2(0.6 * Math.sin(i), 0.6 * Math.cos(1.3 * i)));

function meanTime(rounds: number, work: (aim: Vector2) => void): number {
  for (const aim of aims) work(aim);
  const start = ownTime();
  for (let i = 0; i < rounds; i++) for (const aim of aims) work(aim);
  return (ownTime() - start) / rounds / aims.length;
}

function measure(name: string, makeElements: () => TestElement[]): Figure[] {
  const scene = new WorkspaceScene();
  setScene(scene);
  setLayout({ width: 1000, height: 1000 });
  scene.camera.position.set(side * 5, side * 5, 300);
  scene.camera.up.set(0, 1, 0);
  scene.camera.lookAt(side * 5, side * 5, 0);
  scene.camera.updateMatrixWorld();
  for (const element of makeElements()) elementManager.addElement(element);
  elementManager.updateElementObj3dList();
  const list = elementManager.elementObj3dList;

  const tap = ({ x, y }: Vector2) => {
    const at = { locationX: 500 * (1 + x), locationY: 500 * (1 - y) };
    scene.calcIntersections(list, { ...at, touches: [at] });
  };
  const own = new Raycaster();
  own.params.Line.threshold = 5;
  own.params.Points.threshold = 5;
  const ownTest = (aim: Vector2) => {
    own.setFromCamera(aim, scene.camera);
    own.intersectObjects(list);
  };

  const start = ownTime();
  tap(new Vector2());
  const first = ownTime() - start;
  const whole = meanTime(8, ownTest);
  if (process.env.VERBOSE) console.log({ first, whole });
  const figures = [
    {
      name: `tap on ${name}, in % of the scene graph's own ray test`,
      figure: (100 * meanTime(50, tap)) / whole,
      limit: 1,
    },
    { name: `first tap on ${name}, in own ray tests`, figure: first / whole, limit: 20 },
  ];
  elementManager.dispose();
  return figures;
}

export default async function (): Promise<Figure[]> {
  SceneBoundingBox.bbox = SceneBoundingBox.bbox.clone().expandByScalar(side * 10);
  return [
    ...measure('a body of a million triangles', body),
    ...measure('a scan of a million triangles', scan),
  ];
}
