import type { DiagramLayoutContext } from './layoutContext.ts';

export interface LayoutPoint {
  readonly x: number;
  readonly y: number;
}

export interface LayoutBox extends LayoutPoint {
  readonly w: number;
  readonly h: number;
}

export type LabelHalign = 'left' | 'center' | 'right';
export type LabelValign = 'top' | 'middle' | 'bottom' | 'baseline';

/** Describes a node or link to the layout function, which positions its label. */
export abstract class LayoutItem {
  /** Context that collects the ids of positioned items. */
  LayoutContext: DiagramLayoutContext | undefined;
  #id: unknown;
  #data: unknown;
  #isSelected = false;
  #labelBounds: LayoutBox | undefined;
  #labelPosition: LayoutPoint | undefined;
  #labelRotationAngle: number | undefined;
  #labelRotationPoint: LayoutPoint | undefined;
  #labelHalign: LabelHalign | undefined;
  #labelValign: LabelValign | undefined;

  constructor(id?: unknown) {
    this.#id = id;
  }

  getId(): unknown {
    return this.#id;
  }

  setId(id: unknown): void {
    this.#id = id;
  }

  /**
   * Returns the application's data for the item. For a promoted link, a list with the data of all links that it
   * represents.
   */
  getData(): unknown {
    return this.#data;
  }

  setData(data: unknown): void {
    this.#data = data;
  }

  /** Returns the same as `getData`. */
  getLayoutAttributes(): unknown {
    return this.#data;
  }

  setLayoutAttributes(data: unknown): void {
    this.#data = data;
  }

  getSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    this.#isSelected = isSelected;
  }

  /** Returns the size of the label. Undefined if there is none. */
  getLabelBounds(): LayoutBox | undefined {
    return this.#labelBounds;
  }

  setLabelBounds(bounds: LayoutBox | undefined): void {
    this.#labelBounds = bounds;
  }

  getLabelPosition(): LayoutPoint | undefined {
    return this.#labelPosition;
  }

  /**
   * Uses the same coordinates as the item. The position is the label's upper left corner, unless the label is aligned
   * differently.
   */
  setLabelPosition(position: LayoutPoint | undefined): void {
    this.#labelPosition = position;
    this.markPlaced();
  }

  /** In radians. */
  getLabelRotationAngle(): number | undefined {
    return this.#labelRotationAngle;
  }

  setLabelRotationAngle(angle: number | undefined): void {
    this.#labelRotationAngle = angle;
    this.markPlaced();
  }

  /** Returns the point around which the label is rotated, relative to the label's position. */
  getLabelRotationPoint(): LayoutPoint | undefined {
    return this.#labelRotationPoint;
  }

  setLabelRotationPoint(point: LayoutPoint | undefined): void {
    this.#labelRotationPoint = point;
    this.markPlaced();
  }

  getLabelHalign(): LabelHalign | undefined {
    return this.#labelHalign;
  }

  setLabelHalign(align: LabelHalign | undefined): void {
    this.#labelHalign = align;
    this.markPlaced();
  }

  getLabelValign(): LabelValign | undefined {
    return this.#labelValign;
  }

  setLabelValign(align: LabelValign | undefined): void {
    this.#labelValign = align;
    this.markPlaced();
  }

  protected markPlaced(): void {
    this.LayoutContext?.getDirtyContext().set(this.#id, true);
  }

  /** Copies the position, rotation and alignment of another record's label. */
  protected copyLabel(other: LayoutItem): void {
    this.#labelPosition = other.#labelPosition;
    this.#labelRotationAngle = other.#labelRotationAngle;
    this.#labelRotationPoint = other.#labelRotationPoint;
    this.#labelHalign = other.#labelHalign;
    this.#labelValign = other.#labelValign;
  }
}
