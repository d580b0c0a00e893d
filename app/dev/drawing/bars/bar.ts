/*
 * Draws one sale as a bar that can be selected, hovered, reached with the keyboard and animated.
 * The caller supplies position, width, color and description, and the constructor adds the shape
 * to the owner's container right away. The toolkit then works with the bar through its getters and
 * effect methods. Whatever concerns the other bars, such as the next one for a key press, is left
 * to the caller's `findNext`.
 */
import * as toolkit from 'kxs/kxplx-toolkit';

export interface Sale {
  readonly id: string;
  readonly region: string;
  readonly amount: number;
}

/**
 * `index` counts rows from 0. The width arrives already scaled, since a single bar doesn't know
 * the largest amount.
 */
export interface BarPlace {
  readonly index: number;
  readonly width: number;
  readonly color: string;
}

export const [ROW, THICKNESS] = [40, 24];
/**
 * Distance between the bar and its focus ring on all four sides.
 */
const RING = 3;

/**
 * Bar for one sale. It grows out of the axis, moves to its new position when the data changes, and fades out when it's
 * removed.
 */
export class Bar implements toolkit.Peer {
  readonly sale: Sale;
  readonly node: toolkit.Rect;
  readonly #color: string;
  readonly #owner: toolkit.Container;
  readonly #description: string;
  readonly #findNext: (bar: Bar, event: toolkit.BaseEvent) => Bar | undefined;
  /**
   * Exists only while the focus effect is shown, so it also tells whether the bar is showing it.
   */
  #ring: toolkit.KeyboardFocusEffect | undefined;

  constructor(
    owner: toolkit.Container,
    sale: Sale,
    { index, width, color }: BarPlace,
    description: string,
    findNext: (bar: Bar, event: toolkit.BaseEvent) => Bar | undefined,
  ) {
    this.sale = sale;
    this.#owner = owner;
    this.#color = color;
    this.#description = description;
    this.#findNext = findNext;
    this.node = new toolkit.Rect(owner.getCtx(), 0, 0, width, THICKNESS);
    this.node.setCornerRadius(4);
    this.node.setSolidFill(color);
    // Centers the bar in its row, with 8 above and below. The bar with index 2 starts at 2 * 40 +
    // 8 = 88.
    this.node.setTranslateY(index * ROW + (ROW - THICKNESS) / 2);
    this.node.setFeedbackClassName('kx-plx-selectable');
    this.node.setSelectable(true);
    this.node.setAriaRole('img');
    this.node.setAriaProperty('label', this.getAriaLabel());
    owner.addChild(this.node);
  }

  getId = () => this.sale.id;
  getCategories = () => [this.sale.region];
  getDisplayables = () => [this.node];
  getTargetElem = () => this.node.getElem();
  getAriaLabel = () => `${this.sale.id}, ${this.#description}`;
  getDatatip = () => `<table><tr><td>${this.sale.id}</td><td><b>${this.#description}</b></td></tr></table>`;
  getDatatipColor = () => this.#color;
  isSelectable = () => true;
  isSelected = () => this.node.isSelected();
  isShowingKeyboardFocusEffect = () => this.#ring !== undefined;
  getNextNavigable = (event: toolkit.BaseEvent) => this.#findNext(this, event);
  getKeyboardBoundingBox = (space?: toolkit.Displayable) => this.node.getDimensions(space);

  setSelected(isSelected: boolean): void {
    this.node.setSelected(isSelected);
    // The label is put together from the plain text each time, so repeated selection doesn't add
    // the suffix twice, and deselecting removes it.
    this.node.setAriaProperty('label', isSelected ? `${this.getAriaLabel()}, selected` : this.getAriaLabel());
  }

  showHoverEffect(): void {
    this.node.showHoverEffect();
  }

  hideHoverEffect(): void {
    this.node.hideHoverEffect();
  }

  showKeyboardFocusEffect(): void {
    // Measured in the owner's coordinates, because the ring is added to the owner and not to the
    // bar. A bar of 100 by 24 at (0, 8) gets a ring of 106 by 30 at (-3, 5).
    const { x, y, w, h } = this.node.getDimensions(this.#owner);
    const bounds = new toolkit.Rectangle(x - RING, y - RING, w + 2 * RING, h + 2 * RING);
    this.#ring ??= new toolkit.KeyboardFocusEffect(this.#owner.getCtx(), this.#owner, bounds, { isOnTop: true });
    this.#ring.show();
  }

  hideKeyboardFocusEffect(): void {
    this.#ring?.hide();
    // Dropping the ring makes the next focus create one with fresh bounds, which matters if the
    // bar has changed its size or place.
    this.#ring = undefined;
  }

  animateInsert(handler: toolkit.DataAnimationHandler): void {
    // Starts with the bar's own matrix, so only the width changes and the bar grows in its final
    // row.
    this.#moveFrom(handler, { width: 0, matrix: this.node.getMatrix() }, 2);
  }

  animateUpdate(handler: toolkit.DataAnimationHandler, { node }: Bar): void {
    // Starts where the previous bar for the same sale is now, so that bar must still have its
    // width and matrix.
    this.#moveFrom(handler, { width: node.getWidth(), matrix: node.getMatrix() }, 1);
  }

  animateDelete(handler: toolkit.DataAnimationHandler, container: toolkit.Container): void {
    container.addChild(this.node);
    handler.add(new toolkit.AnimFadeOut(handler.getCtx(), this.node, handler.getAnimDur()), 0);
  }

  /**
   * Animates from the given start to the bar's current state. Removed bars use phase 0, moved ones
   * 1 and new ones 2.
   */
  #moveFrom(
    handler: toolkit.DataAnimationHandler,
    start: { readonly width: number; readonly matrix: toolkit.Matrix },
    phase: number,
  ): void {
    const { node } = this;
    const effect = new toolkit.CustomAnimation(handler.getCtx(), node, handler.getAnimDur());
    const animator = effect.getAnimator();
    // The current width and matrix are recorded as targets first. Setting the start values before
    // this would make start and end the same, and nothing would move.
    animator.addProp(toolkit.Animator.TYPE_NUMBER, node, node.getWidth, node.setWidth, node.getWidth());
    animator.addProp(toolkit.Animator.TYPE_MATRIX, node, node.getMatrix, node.setMatrix, node.getMatrix());
    node.setWidth(start.width);
    node.setMatrix(start.matrix);
    handler.add(effect, phase);
  }
}
