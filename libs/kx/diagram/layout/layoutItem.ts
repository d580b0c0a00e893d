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

/** What a layout function knows of a node or link, and where it wants the label. */
export abstract class LayoutItem {
  /** Whose layout hears of what is placed. */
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

  /** What the application gave for the item. For a promoted link, a list of that for all links that it stands for. */
  getData(): unknown {
    return this.#data;
  }

  setData(data: unknown): void {
    this.#data = data;
  }

  /** The same as the data. */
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

  /** The size of the label; undefined where there is none. */
  getLabelBounds(): LayoutBox | undefined {
    return this.#labelBounds;
  }

  setLabelBounds(bounds: LayoutBox | undefined): void {
    this.#labelBounds = bounds;
  }

  getLabelPosition(): LayoutPoint | undefined {
    return this.#labelPosition;
  }

  /** In the same coordinates as the item. The point is the label's top left corner, unless it is aligned otherwise. */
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

  /** The point of the label that stays in place, counted from the label's position. */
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

  /** Takes over where another record has its label. */
  protected copyLabel(other: LayoutItem): void {
    this.#labelPosition = other.#labelPosition;
    this.#labelRotationAngle = other.#labelRotationAngle;
    this.#labelRotationPoint = other.#labelRotationPoint;
    this.#labelHalign = other.#labelHalign;
    this.#labelValign = other.#labelValign;
  }
}
