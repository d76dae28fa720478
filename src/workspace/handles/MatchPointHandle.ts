// Says which points of several profiles belong together. Each point is dragged along its own profile.
import { SphereGeometry, Vector3 } from 'three';
import { Colors } from '../scene/colors.ts';
import { scene } from '../scene/currentScene.ts';
import { PointOnCurveType } from '../scene/sketchPlane/pointTypes.ts';
import type { ElementId, ViewTouch } from '../scene/types.ts';
import { pixelSize } from '../scene/viewportLayout.ts';
import { distanceTo, nearestPlace, placeAt } from './alongCurve.ts';
import { Grip } from './Grip.ts';
import { HandleBase } from './HandleBase.ts';

export interface MatchPoint {
  at: Vector3;
  curveId: ElementId;
  type: PointOnCurveType;
}

export interface Profile {
  curves: readonly { id: ElementId; points: readonly Vector3[] }[];
  /** True for a profile that isn't closed: only its two ends can be chosen. */
  isOpen: boolean;
}

const { Start, End, OnCurve } = PointOnCurveType;

/** In pixels. No finger meets the end of a curve exactly. */
const endReach = 14;

export class MatchPointHandle extends HandleBase {
  private readonly points: MatchPoint[];
  private readonly profiles: readonly Profile[];
  private readonly onChange: (points: readonly MatchPoint[]) => void;
  private readonly line = this.addLines(Colors.MATCH_POINT.NORMAL);

  /** One point for each profile. */
  constructor(
    points: readonly MatchPoint[],
    profiles: readonly Profile[],
    onChange: (points: readonly MatchPoint[]) => void,
  ) {
    super(
      points.map(() => new Grip(new SphereGeometry(8, 16, 12), [new Vector3()], Colors.MATCH_POINT.NORMAL)),
    );
    this.points = [...points];
    this.profiles = profiles;
    this.onChange = onChange;
  }

  override update(): void {
    const pixel = scene ? pixelSize(scene.camera) : 1;
    const places = this.points.map(({ at }) => at.clone().divideScalar(pixel));
    places.forEach((place, i) => {
      this.grips[i]?.shape.position.copy(place);
    });
    this.line.draw([places]);
    super.update();
  }

  protected follow(grip: Grip, finger: ViewTouch): void {
    const i = this.grips.indexOf(grip);
    const profile = this.profiles[i];
    const point = profile && nearestPoint(profile, finger);
    if (!point) return;
    this.points[i] = point;
    this.update();
    scene?.render();
    this.onChange(this.points);
  }
}

function nearestPoint({ curves, isOpen }: Profile, finger: ViewTouch): MatchPoint | undefined {
  const [start, end] = [curves.slice(0, 1), curves.slice(-1)];
  const endAt = (share: number) => (curve: Profile['curves'][number]) => ({
    curve,
    share,
    distance: distanceTo(curve.points, share, finger),
  });
  const ends = isOpen
    ? [...start.map(endAt(0)), ...end.map(endAt(1))]
    : curves.flatMap(curve => [endAt(0)(curve), endAt(1)(curve)]).filter(at => at.distance < endReach);
  const places =
    ends.length > 0 ? ends : curves.map(curve => ({ curve, ...nearestPlace(curve.points, finger) }));
  const [nearest] = places.sort((a, b) => a.distance - b.distance);
  if (!nearest) return undefined;
  const { curve, share } = nearest;
  const type = share < 1e-6 ? Start : share > 1 - 1e-5 ? End : OnCurve;
  return { at: placeAt(curve.points, share), curveId: curve.id, type };
}
