import { FrontSide, type Material } from 'three';

/** Materials for faces whose backs nobody can see. The graphics processor needn't work them out. */
export class FrontLooks {
  private readonly twins = new Map<Material, Material>();

  /** The material itself for whatever is cut or see-through. */
  of(look: Material): Material {
    if (look.transparent || look.clippingPlanes) return look;
    const known = this.twins.get(look);
    const twin = known ?? look.clone();
    if (known) known.copy(look);
    else this.twins.set(look, twin);
    twin.side = FrontSide;
    return twin;
  }

  dispose(): void {
    for (const twin of this.twins.values()) twin.dispose();
    this.twins.clear();
  }
}
