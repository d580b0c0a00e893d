import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Path } from '../../plx/shapes/path.ts';

export class ThematicMapDataAreaShape extends Path {
  /**
   * Removes the second layer of a translucent color. It would make the area darker, but the color represents a value.
   */
  override UpdateSelectionEffect(): void {
    super.UpdateSelectionEffect();
    const fill = this.getFill();
    if (fill instanceof SolidFill && fill.getAlpha() < 1) this.InnerShape?.setFill();
  }
}
