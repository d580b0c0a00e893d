/*
 * Draws the words of a tag cloud and gives each one a peer, through which events, selection and
 * keyboard focus reach it. The peer combines the displayed text with the options of the item, and
 * keeps the selected and focused state itself. The selection frame and the focus ring are created
 * on demand in the coordinates of the word's parent, so a word has to be in a container before
 * either can appear.
 */
import type { Id, Peer } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardFocusEffect } from '../../plx/input/keyboard/keyboardFocusEffect.ts';
import { Displayable } from '../../plx/scene/displayable.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import { isKeyboardEvent } from '../items/itemEventManager.ts';
import { followLink, isLink } from './links.ts';
import type { TagCloud } from './tagCloud.ts';
import type { TagCloudItemOptions } from './tagCloudOptions.ts';

const { RIGHT_ARROW, DOWN_ARROW } = ToolkitKeyboardEvent;

/** Returns the next or previous word in the order of the data, wherever it's displayed. Undefined at the ends. */
function getNextNavigable<Word extends Peer>(
  current: Word,
  { keyCode }: Pick<ToolkitKeyboardEvent, 'keyCode'>,
  words: readonly Word[],
): Word | undefined {
  // Keys other than right and down step backwards.
  const step = keyCode === RIGHT_ARROW || keyCode === DOWN_ARROW ? 1 : -1;
  // The indices -1 and `words.length` lie outside the array, which gives undefined at both ends.
  // With three words, a step forward from index 2 reads index 3.
  return words[words.indexOf(current) + step];
}

/**
 * Widens the frame on the left and right only; see `#getFrameBox`.
 */
const FRAME_MARGIN = 3;
const FRAME_RADIUS = 6;

/** A word of the cloud, centered at its position. */
export class TagCloudItem extends OutputText {
  constructor(
    cloud: TagCloud,
    { label, id, svgClassName, className }: TagCloudItemOptions,
    textStyle: CSSStyle,
    otherStyle: CSSStyle,
  ) {
    // Without an ID, the label identifies the word, just as in `getId` of the peer.
    super(cloud.getCtx(), label, 0, 0, id ?? label);
    this.setCSSStyle(textStyle);
    if (!otherStyle.isEmpty()) this.setStyle(CSSStyle.cssStringToObject(otherStyle.toString()));
    this.setClassName(svgClassName ?? className);
    // The layouts return the centers of words, so the text has to be anchored at its center in
    // both directions.
    this.alignCenter();
    this.alignMiddle();
  }
}

export class TagCloudObjPeer implements Peer {
  readonly #cloud: TagCloud;
  readonly #word: TagCloudItem;
  readonly #options: TagCloudItemOptions;
  /**
   * The renderer sets this from the selection mode right after creating the peer.
   */
  #isSelectable = false;
  #isSelected = false;
  /**
   * Undefined until the word is selected for the first time.
   */
  #selectionFrame: Rect | undefined;
  #focusRing: KeyboardFocusEffect | undefined;
  #isShowingFocus = false;

  constructor(cloud: TagCloud, word: TagCloudItem, options: TagCloudItemOptions) {
    this.#cloud = cloud;
    this.#word = word;
    this.#options = options;
  }

  getId(): Id {
    return this.#options.id ?? this.#options.label;
  }

  getLabel(): string | undefined {
    return this.#options.label;
  }

  getValue(): number | undefined {
    return this.#options.value;
  }

  getShortDesc(): string | undefined {
    return this.#options.shortDesc;
  }

  /**
   * The renderer passes options in which the label already stands in for missing categories. The
   * empty list covers options that were not prepared like that.
   */
  getCategories(): readonly string[] {
    return this.#options.categories ?? [];
  }

  /** Undefined if the word has no link, or one that isn't allowed. */
  getLinkCallback(): (() => void) | undefined {
    const { url } = this.#options;
    return isLink(url) ? () => followLink(url) : undefined;
  }

  getDisplayable(): TagCloudItem {
    return this.#word;
  }

  getDisplayables(): readonly Displayable[] {
    return [this.#word];
  }

  getTargetElem(): Element {
    return this.#word.getElem();
  }

  getDatatip(): string | undefined {
    return this.getShortDesc();
  }

  /**
   * Reads the color from the style of the word itself, so it reflects the choice the renderer made
   * between the item's style, its `color` and the common style.
   */
  getDatatipColor(): string | undefined {
    return this.#word.getCSSStyle()?.getStyle(CSSStyle.COLOR);
  }

  isSelectable(): boolean {
    return this.#isSelectable;
  }

  setSelectable(isSelectable: boolean): void {
    this.#isSelectable = isSelectable;
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  /**
   * The frame goes to index 0 of the parent, so that it's painted behind the words instead of
   * covering them. A word without a parent is marked as selected, but gets no frame.
   */
  setSelected(isSelected: boolean): void {
    this.#isSelected = isSelected;
    if (!isSelected) this.#selectionFrame?.removeFromParent();
    else this.#word.getParent()?.addChildAt(this.#createSelectionFrame(), 0);
  }

  /**
   * The short description takes precedence over the label. The selection state is added only for
   * selectable words, and only if a translation for it exists.
   */
  getAriaLabel(): string {
    const { stateSelected, stateUnselected } = this.#cloud.getOptions().translations ?? {};
    const state = this.#isSelectable ? (this.#isSelected ? stateSelected : stateUnselected) : undefined;
    return Displayable.generateAriaLabel(this.getShortDesc() ?? this.getLabel(), state === undefined ? [] : [state]);
  }

  /**
   * Events other than keyboard events leave the focus on this word.
   */
  getNextNavigable(event: BaseEvent): Peer | undefined {
    return isKeyboardEvent(event) ? getNextNavigable<TagCloudObjPeer>(this, event, this.#cloud.getObjects()) : this;
  }

  getKeyboardBoundingBox(space?: Displayable): Rectangle {
    return this.#word.getDimensions(space);
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isShowingFocus;
  }

  /**
   * Without a parent, nothing is shown and the state stays false. The ring is created the first
   * time and reused afterwards.
   */
  showKeyboardFocusEffect(): void {
    const parent = this.#word.getParent();
    if (!parent) return;
    this.#focusRing ??= new KeyboardFocusEffect(this.#cloud.getCtx(), parent, this.#getFrameBox());
    this.#focusRing.show();
    this.#isShowingFocus = true;
  }

  hideKeyboardFocusEffect(): void {
    this.#focusRing?.hide();
    this.#isShowingFocus = false;
  }

  #getFrameBox(): Rectangle {
    const { x, y, w, h } = this.#word.getDimensions(this.#word.getParent());
    // A word at x = 10 with a width of 40 gets a frame at x = 7 with a width of 46. The margin
    // counts twice in the width, because the left edge moves as well.
    return new Rectangle(x - FRAME_MARGIN, y, w + 2 * FRAME_MARGIN, h);
  }

  /**
   * Remembers the frame in the field, because `setSelected(false)` needs it to remove it again.
   */
  #createSelectionFrame(): Rect {
    const { x, y, w, h } = this.#getFrameBox();
    this.#selectionFrame = new Rect(this.#cloud.getCtx(), x, y, w, h);
    this.#selectionFrame.setCornerRadius(FRAME_RADIUS, FRAME_RADIUS);
    this.#selectionFrame.setSolidFill('var(--accent-soft, #f7e8f0)');
    this.#selectionFrame.setStroke(new Stroke('var(--ink, #191a25)', 1, 2));
    return this.#selectionFrame;
  }
}
