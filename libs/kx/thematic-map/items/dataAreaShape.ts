import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Path } from '../../plx/shapes/path.ts';

/** The outline of a data area. */
export class ThematicMapDataAreaShape extends Path {
  /** Two layers of a colour that shines through would be darker than one, and the colour tells the value. */
  override UpdateSelectionEffect(): void {
    super.UpdateSelectionEffect();
    const fill = this.getFill();
    if (fill instanceof SolidFill && fill.getAlpha() < 1) this.InnerShape?.setFill();
  }
}
