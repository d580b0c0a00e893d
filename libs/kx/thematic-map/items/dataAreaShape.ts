import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Path } from '../../plx/shapes/path.ts';

export class ThematicMapDataAreaShape extends Path {
  /** A second layer of a translucent color would make the area darker, but its color represents the value. */
  override UpdateSelectionEffect(): void {
    super.UpdateSelectionEffect();
    const fill = this.getFill();
    if (fill instanceof SolidFill && fill.getAlpha() < 1) this.InnerShape?.setFill();
  }
}
