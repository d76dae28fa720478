import { FrontSide, type Material } from 'three';

/** Materials for faces whose backs nobody can see, so that the graphics card doesn't draw those. */
export class FrontLooks {
  private readonly twins = new Map<Material, { twin: Material; version: number }>();

  /** The material itself for whatever is cut or see-through. */
  of(look: Material): Material {
    if (look.transparent || look.clippingPlanes) return look;
    const known = this.twins.get(look);
    if (known) return known.twin;
    const twin = look.clone();
    twin.side = FrontSide;
    this.twins.set(look, { twin, version: look.version });
    return twin;
  }

  /** Copies the changes of the original materials. */
  follow(): void {
    for (const [look, known] of this.twins) {
      const { twin, version } = known;
      twin.copy(look);
      twin.side = FrontSide;
      if (version !== look.version) twin.needsUpdate = true;
      known.version = look.version;
    }
  }

  dispose(): void {
    for (const { twin } of this.twins.values()) twin.dispose();
    this.twins.clear();
  }
}
