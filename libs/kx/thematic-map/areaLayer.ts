import type { ThematicMapAreaLabel } from './items/areaLabel.ts';
import type { ThematicMapArea } from './items/mapArea.ts';
import type { MapPanes } from './panes.ts';

/** The areas of the map itself, with their names. Where there are data for an area, these take its place. */
export class ThematicMapAreaLayer {
  readonly areas = new Map<string, ThematicMapArea>();
  readonly labels = new Map<string, ThematicMapAreaLabel>();

  constructor(
    readonly name: string,
    private readonly panes: MapPanes,
  ) {}

  setAreaRendered(id: string, isRendered: boolean): void {
    const shape = this.areas.get(id)?.shape;
    if (!shape) return;
    if (!isRendered) shape.removeFromParent();
    else if (!shape.getParent()) this.panes.areas.addChild(shape);
  }

  setLabelRendered(id: string, isRendered: boolean): void {
    this.labels.get(id)?.setShown(isRendered);
  }
}
