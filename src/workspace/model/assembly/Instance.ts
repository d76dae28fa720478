import { Matrix4, type Object3D } from 'three';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { placementMatrix } from '../../scene/placement.ts';
import type { FeatureId, Instance as InstanceView } from '../../scene/types.ts';
import type { Proto } from './Proto.ts';
import { atFirst, type ViewOption } from './viewOptions.ts';

/** One placement of a part, or a sub-assembly that holds others. It is drawn with all others of its part. */
export class Instance implements InstanceView {
  readonly id: string;
  index = '';
  name = '';
  /** Empty for a sub-assembly without geometry of its own. */
  protoId = '';
  /** "Normal", "Unloaded" or what else the kernel says of it. */
  status = '';
  /** A load brings geometry only for normal instances. Later changes bring it for all but the unloaded ones. */
  hasPart = false;
  fix = false;
  featureId: FeatureId = 0;
  /** 0 when the kernel can't place it; what it sits in is then invalid too. */
  IsValid = 1;

  /** Null while its part isn't loaded. */
  protoRef: Proto | null = null;
  parent: Instance | null = null;
  children: Instance[] = [];
  /** The user has picked it in a panel. */
  selected = false;
  transparent = false;
  /**
   * It was see-through before. As long as it is drawn apart, it now hides everything behind it, whatever its own
   * look.
   */
  isOpaque = false;
  aloneClip = false;
  copyObj: Object3D | null = null;
  viewOption = atFirst;
  /** Hidden while the user chooses a new place for it. */
  isRedefined = false;

  /** False if it is hidden itself, whatever it sits in. */
  isShown = true;
  /** Whether the document itself shows it. */
  savedVisible = true;
  /** Relative to what it sits in. Only previews move it from its origin matrix. */
  matrix = new Matrix4();
  /** The place that the kernel has given it. */
  originMatrix = this.matrix;
  private readonly world = new Matrix4();

  constructor(data: Node<'CompData'>) {
    this.id = ModelDataReader.getId(data) ?? '';
    this.index = ModelDataReader.getIndex(data) ?? '';
    this.featureId = ModelDataReader.getFeatureId(data) ?? 0;
    this.update(data);
  }

  /** Takes over what a message says of it. World matrices and the picture are the caller's to update. */
  update(data: Node<'CompData'>): void {
    this.name = ModelDataReader.getName(data) ?? '';
    this.status = ModelDataReader.getStatus(data) ?? '';
    this.hasPart = this.isLoaded;
    this.protoId = ModelDataReader.getProtoId(data) ?? '';
    this.fix = ModelDataReader.getFix(data) ?? false;
    this.IsValid = ModelDataReader.getIsValid(data) ?? 1;
    this.originMatrix = placementMatrix(ModelDataReader.getMatArray(data) ?? []);
    this.matrix = this.originMatrix;
    const isSaved = ModelDataReader.getVisible(data) ?? true;
    if (isSaved === this.savedVisible) return;
    this.savedVisible = isSaved;
    // What the user has hidden in it meanwhile stays hidden.
    this.isShown = isSaved;
    if (!this.visible) this.forgetLooks();
  }

  get isLoaded(): boolean {
    return this.status !== 'Unloaded';
  }

  get visible(): boolean {
    return this.isShown && this.isLoaded && !this.isRedefined && (this.parent?.visible ?? true);
  }

  /** Shows it with all that sits in it, except what the document itself hides there, or hides it. */
  setVisible(flag: boolean): void {
    this.isShown = flag && (this.savedVisible || !this.parent);
    if (!this.visible) this.forgetLooks();
    if (flag) for (const child of this.children) child.setVisible(true);
  }

  /** Hides the sketches and datums that the user has switched on in it. */
  forgetLooks(): void {
    for (const hidden of this.subtree())
      hidden.viewOption = { ...atFirst, showDimension: hidden.viewOption.showDimension };
  }

  setViewOption(option: ViewOption, flag: boolean): void {
    this.viewOption = { ...this.viewOption, [option]: flag };
  }

  /** True if it is drawn apart from the others of its part, by itself or with what it sits in. */
  get isIsolated(): boolean {
    return this.transparent || this.aloneClip || (this.parent?.isIsolated ?? false);
  }

  /**
   * The outermost of those that are drawn apart together: its copy shows them all. What the user has chosen for a section is cut
   * in another way than what it sits in, so it has a copy of its own.
   */
  get isolatedRoot(): Instance {
    const { parent, aloneClip } = this;
    const isWithParent = parent?.isIsolated && (parent.aloneClip || !aloneClip);
    return isWithParent ? parent.isolatedRoot : this;
  }

  setTransparent(flag: boolean): void {
    this.transparent = flag;
    this.isOpaque = !flag && this.aloneClip;
    for (const child of this.children) child.setTransparent(flag);
  }

  setAloneClip(flag: boolean): void {
    this.aloneClip = flag;
    this.isOpaque &&= flag;
  }

  setMatrix(matrix: Matrix4): void {
    this.matrix = matrix;
    this.updateMatrixWorld();
  }

  /** If a message put an instance into itself, the tree would have no end. */
  adopt(child: Instance): void {
    for (let at: Instance | null = this; at; at = at.parent) if (at === child) return;
    this.children.push(child);
    child.parent = this;
  }

  getMatrixWorld(): Matrix4 {
    return this.world;
  }

  /** Everything that sits in it moves along. */
  updateMatrixWorld(): void {
    if (this.parent) this.world.multiplyMatrices(this.parent.world, this.matrix);
    else this.world.copy(this.matrix);
    for (const child of this.children) child.updateMatrixWorld();
  }

  applyTransform(object: Object3D | null, relative = false): void {
    if (!object) return;
    object.matrixAutoUpdate = false;
    object.matrix.copy(this.world);
    if (relative) object.matrix.multiply(this.originWorld().invert());
    object.updateMatrixWorld(true);
  }

  /** Where the kernel has placed it in the world. */
  private originWorld(): Matrix4 {
    const { parent, originMatrix } = this;
    return parent ? parent.originWorld().multiply(originMatrix) : originMatrix.clone();
  }

  /** Its name without the number of its occurrence. Not called yet: for a command that lists parts. */
  getProtoName(): string {
    return this.name.split(/(?:\\.[\d+])?(?:-\d+)?<\d+>/)[0] ?? '';
  }

  /** The document has dropped it. */
  dispose(): void {
    this.isShown = false;
    this.transparent = false;
    this.aloneClip = false;
    this.protoRef = null;
  }

  /** The instance and everything in it, from the top down. */
  *subtree(): Generator<Instance> {
    yield this;
    for (const child of this.children) yield* child.subtree();
  }
}
