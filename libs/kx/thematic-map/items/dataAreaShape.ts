import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Path } from '../../plx/shapes/path.ts';

export class ThematicMapDataAreaShape extends Path {
  /**
   * Doesn't fill the inner shape of the selection effect if the color is translucent. With two layers of color, the
   * area would look darker, but its color represents a value.
   */
  override UpdateSelectionEffect(): void {
    super.UpdateSelectionEffect();
    const fill = this.getFill();
    if (fill instanceof SolidFill && fill.getAlpha() < 1) this.InnerShape?.setFill();
  }
}
