import type { Context } from '../../../plx/scene/context.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { Stroke } from '../../../plx/scene/stroke.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { SimpleMarker } from '../../../plx/shapes/simpleMarker.ts';

const HOVER_STROKE_WIDTH = 1.5;

/** Border of an otherwise invisible shape while it's hovered. */
export const createHoverStroke = (color: string): Stroke => new Stroke(color, 1, HOVER_STROKE_WIDTH);

/** Paints a shape that is only visible when hovered or selected. */
export function paintHidden(shape: Shape, isSelected: boolean, hoverStroke: Stroke | undefined): void {
  if (isSelected) shape.setFill(ChartMarker.SELECTED_FILL);
  else shape.setInvisibleFill();
  shape.setStroke(hoverStroke ?? (isSelected ? ChartMarker.SELECTED_STROKE : ChartMarker.DEFAULT_STROKE));
}

/** Marker that is only visible when hovered or selected, for an item without its own marker. */
export class ChartMarker extends SimpleMarker {
  static readonly DEFAULT_STROKE = new Stroke('none');
  static readonly SELECTED_STROKE = new Stroke('var(--ink, #191a25)', 1, HOVER_STROKE_WIDTH);
  static readonly SELECTED_FILL = new SolidFill('var(--surface, #fff)');

  #color = '#000000';

  constructor(
    context: Context,
    shape: string,
    cx: number,
    cy: number,
    size: number,
    /** False if the markers' container sets the stroke. */
    hasDefaultStroke: boolean,
  ) {
    super(context, shape, cx, cy, size, size, { isOnWholePixels: true });
    if (hasDefaultStroke) this.setStroke(ChartMarker.DEFAULT_STROKE);
  }

  override setDataColor(color: string): void {
    this.#color = color;
  }

  override getDataColor(): string {
    return this.#color;
  }

  override showHoverEffect(): void {
    this.IsShowingHoverEffect = true;
    this.#paint();
  }

  override hideHoverEffect(): void {
    this.IsShowingHoverEffect = false;
    this.#paint();
  }

  override setSelected(isSelected: boolean): void {
    if (isSelected === this.IsSelected) return;
    this.IsSelected = isSelected;
    this.#paint();
  }

  override UpdateSelectionEffect(): void {}

  #paint(): void {
    paintHidden(this, this.IsSelected, this.IsShowingHoverEffect ? createHoverStroke(this.#color) : undefined);
  }
}
