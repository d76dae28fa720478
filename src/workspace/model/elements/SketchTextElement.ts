import { Group } from 'three';
import type { LineMaterial } from 'three/addons/lines/LineMaterial.js';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { ElementType, ViewState } from '../../scene/enums.ts';
import { LineGeometry } from '../../scene/LineGeometry.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { Element } from '../../scene/registry/Element.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import type { ElementId } from '../../scene/types.ts';
import { type DisplayRecord, positionsOf } from '../body/displayRecords.ts';
import type { GeometryReference } from './geometryReference.ts';

/** A text of a sketch, drawn as the outlines that the kernel sends. */
export class SketchTextElement extends Element {
  override type: ElementType = ElementType.SKETCHTEXT;
  textContent = '';
  status: number | null = null;
  /** Belongs to the sketch that is edited. */
  work = false;
  geometries: GeometryReference[] = [];
  /** The curve or point that the text follows. */
  refGeo?: ElementId;

  private outlines: readonly LineGeometry[] = [];

  override takeRecords(records: readonly DisplayRecord[]): void {
    this.outlines = records
      .map(positionsOf)
      .filter(({ length }) => length >= 6)
      .map(positions => new LineGeometry().setPositions(positions));
  }

  override buildObject3d(): void {
    this.draw(this.plainMaterial());
  }

  /** Shows the text while it is being placed. */
  buildPreviewObject3d(records: readonly Node<'ElementData'>[]): void {
    this.takeRecords(ModelDataReader.getDObjArray(records[0]) ?? []);
    this.draw(materialStore.getMaterial('SketchCurveMaterials', 'preview'));
  }

  override updateViewObj(state: ViewState): void {
    const material = this.lookOf(state);
    if (!material) return;
    for (const line of (this.display?.children ?? []) as LineSegments2[]) line.material = material;
    const followed = this.refGeo === undefined ? null : sketchManager.getElementById(this.refGeo);
    if (!followed) return;
    if (state === ViewState.Highlight) viewEffectManager.addHighlightElement(followed);
    if (state === ViewState.Normal && followed.viewState !== ViewState.Selected)
      followed.setViewState(ViewState.Normal);
  }

  setWorkMode(flag: boolean): void {
    this.work = flag;
  }

  private lookOf(state: ViewState): LineMaterial | undefined {
    if (state === ViewState.Normal) return this.plainMaterial();
    if (state === ViewState.Highlight) return materialStore.getMaterial('Edge2Materials', 'highlightNormal');
    return state === ViewState.Selected ? materialStore.getMaterial('Edge2Materials', 'selected') : undefined;
  }

  private plainMaterial(): LineMaterial {
    return materialStore.getMaterial('SketchCurveMaterials', this.work ? 'normal' : 'outwork');
  }

  private draw(material: LineMaterial): void {
    const group = new Group();
    for (const outline of this.outlines)
      group.add(new LineSegments2(outline, material).computeLineDistances());
    group.elementRef = this;
    this.display = group;
  }
}
