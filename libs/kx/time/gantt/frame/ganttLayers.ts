import { ClipPath } from '../../../plx/scene/clipPath.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Context } from '../../../plx/scene/context.ts';

/**
 * Layers of a gantt below its axes, from bottom to top. All of them move with the time, and some also with the rows.
 */
export class GanttLayers {
  /** Contains all layers, and clips them to the area below the axes. */
  readonly region: Container;
  readonly rowBackgrounds: Container;
  readonly rowReferenceObjects: Container;
  readonly referenceAreas: Container;
  readonly gridlines: Container;
  readonly databody: Container;
  readonly dependencies: Container;
  readonly referenceLines: Container;
  readonly timeCursor: Container;
  readonly marquee: Container;
  readonly dragFeedback: Container;
  readonly #scrollingLayers: readonly Container[];

  constructor(context: Context) {
    const create = () => new Container(context);
    this.region = create();
    this.rowBackgrounds = create();
    this.rowReferenceObjects = create();
    this.referenceAreas = create();
    this.gridlines = create();
    this.databody = create();
    this.dependencies = create();
    this.referenceLines = create();
    this.timeCursor = create();
    this.marquee = create();
    this.dragFeedback = create();
    const { rowBackgrounds, rowReferenceObjects, referenceAreas, gridlines, databody, dependencies } = this;
    const topLayers = [this.referenceLines, this.timeCursor, this.marquee, this.dragFeedback];
    const all = [rowBackgrounds, rowReferenceObjects, referenceAreas, gridlines, databody, dependencies, ...topLayers];
    for (const layer of all) this.region.addChild(layer);
    this.#scrollingLayers = [
      rowBackgrounds,
      rowReferenceObjects,
      databody,
      dependencies,
      this.marquee,
      this.dragFeedback,
    ];
  }

  /** Sets the position of the first row. */
  setTranslateY(y: number): void {
    for (const layer of this.#scrollingLayers) layer.setTranslateY(y);
  }

  clip(y: number, width: number, height: number): void {
    const clip = new ClipPath();
    clip.addRect(0, y, width, height);
    this.region.setClipPath(clip);
  }
}
