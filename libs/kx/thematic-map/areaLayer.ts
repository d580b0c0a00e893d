import type { TouchedElements } from '../panzoom/index.ts';
import type { ThematicMapAreaLabel } from './items/areaLabel.ts';
import type { ThematicMapArea } from './items/mapArea.ts';
import type { MapPanes } from './panes.ts';

/** The areas of the map itself, with their names. Areas with data replace them. */
export class ThematicMapAreaLayer {
  readonly areas = new Map<string, ThematicMapArea>();
  readonly labels = new Map<string, ThematicMapAreaLabel>();

  readonly #coveredIds = new Set<string>();

  constructor(
    readonly name: string,
    private readonly panes: MapPanes,
    private readonly touchedElements: TouchedElements,
  ) {}

  setAreaRendered(id: string, isRendered: boolean): void {
    const shape = this.areas.get(id)?.shape;
    if (!shape) return;
    if (isRendered) {
      this.#coveredIds.delete(id);
      // A touched area may still be in the document, but hidden.
      shape.getElem().style.removeProperty('display');
      if (!shape.getParent()) this.panes.areas.addChild(shape);
      return;
    }
    this.#coveredIds.add(id);
    this.touchedElements.removeWhenReleased(shape.getElem(), () => {
      if (this.#coveredIds.has(id)) shape.removeFromParent();
    });
  }

  setLabelRendered(id: string, isRendered: boolean): void {
    this.labels.get(id)?.setShown(isRendered);
  }
}
