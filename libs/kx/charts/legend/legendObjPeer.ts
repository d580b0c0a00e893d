/*
 * Connects one placed legend item with event handling, keyboard navigation and accessibility. The
 * static associate registers the same peer for the target, the symbol and the text, so an event on
 * one of these nodes leads to the same item. Answers about actions, colors and labels are worked
 * out from the legend's current options at each call; the only fields that change are the focus
 * ring and its flag. The label on the target is a stored copy, so updateAriaLabel has to run again
 * after a category is hidden or shown.
 */
import type { Id, Peer } from '../../plx/component/contract.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { KeyboardFocusEffect } from '../../plx/input/keyboard/keyboardFocusEffect.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';
import { Displayable } from '../../plx/scene/displayable.ts';
import type { Rect } from '../../plx/shapes/rect.ts';
import { isKeyboardEvent } from '../items/itemEventManager.ts';
import { areItemsToggles, getItemCategory, isItemDrillable, isItemHidden } from './itemState.ts';
import type { Legend } from './legend.ts';
import type { PlacedItem, SectionPath } from './legendLayout.ts';
import type { LegendItem } from './legendOptions.ts';

export interface ItemNodes {
  /** Invisible area over the whole item that receives pointer events. */
  readonly target: Rect;
  /** Symbol and text. */
  readonly visibleNodes: readonly Displayable[];
}

/** An entry of a legend, which represents a category. */
export class LegendObjPeer implements Peer {
  readonly #legend: Legend;
  readonly #placed: PlacedItem;
  readonly #nodes: ItemNodes;
  /**
   * Fixed when the item is drawn. Decides whether the tooltip has to repeat the text.
   */
  readonly #isTruncated: boolean;
  /**
   * Created when the item first shows focus, then reused.
   */
  #focusRing: KeyboardFocusEffect | undefined;
  #isShowingFocus = false;

  constructor(legend: Legend, placed: PlacedItem, nodes: ItemNodes, isTruncated: boolean) {
    this.#legend = legend;
    this.#placed = placed;
    this.#nodes = nodes;
    this.#isTruncated = isTruncated;
  }

  static associate(legend: Legend, placed: PlacedItem, nodes: ItemNodes, isTruncated: boolean): LegendObjPeer {
    const peer = new LegendObjPeer(legend, placed, nodes, isTruncated);
    for (const node of [nodes.target, ...nodes.visibleNodes]) legend.getEventManager().associate(node, peer);
    return peer;
  }

  getItem(): LegendItem {
    return this.#placed.item;
  }

  /** Returns the position of the item in the options. */
  getPath(): { readonly sections: SectionPath; readonly index: number } {
    return { sections: this.#placed.path, index: this.#placed.index };
  }

  getId(): Id {
    return getItemCategory(this.getItem());
  }

  /**
   * An item without a category gives an empty list rather than a list that contains undefined.
   */
  getCategories(): readonly string[] {
    const category = getItemCategory(this.getItem());
    return category === undefined ? [] : [category];
  }

  /**
   * Falls back to the legend's _color and then to an empty string, whereas the drawn symbol ends
   * at black.
   */
  getColor(): string {
    const { _color = '' } = this.#legend.getOptions();
    return this.getItem().color ?? _color;
  }

  isDrillable(): boolean {
    return isItemDrillable(this.#legend.getOptions(), this.getItem());
  }

  /** Whether a click hides or shows the category of the item. */
  isToggle(): boolean {
    return areItemsToggles(this.#legend.getOptions());
  }

  /**
   * Needs both actions. An item that can only be toggled or only be drilled gives false.
   */
  isDoubleClickable(): boolean {
    return this.isToggle() && this.isDrillable();
  }

  /** Whether the item has an action or a description. */
  isNavigable(): boolean {
    return this.isDrillable() || this.isToggle() || !!this.getItem().shortDesc;
  }

  getDisplayable(): Displayable {
    return this.#nodes.target;
  }

  getDisplayables(): readonly Displayable[] {
    return this.#nodes.visibleNodes;
  }

  getTargetElem(): Element {
    return this.#nodes.target.getElem();
  }

  /**
   * A description wins whether or not the text is cut. Without one, only a truncated text gets a
   * tooltip, since a complete text is already readable in the legend.
   */
  getDatatip(): string | undefined {
    const { shortDesc, text } = this.getItem();
    return shortDesc ?? (this.#isTruncated ? text : undefined);
  }

  getDatatipColor(): string {
    return this.getColor();
  }

  getAriaLabel(): string | undefined {
    const options = this.#legend.getOptions();
    const { shortDesc, text } = this.getItem();
    const { stateHidden, stateVisible, stateDrillable } = options.translations ?? {};
    // A hidden item that is also drillable yields stateHidden and stateDrillable, in this order.
    // States that don't apply, or that have no translation, are undefined and are filtered out
    // below.
    const states = [
      this.isToggle() ? (isItemHidden(options, this.getItem()) ? stateHidden : stateVisible) : undefined,
      this.isDrillable() ? stateDrillable : undefined,
    ];
    return Displayable.generateAriaLabel(
      shortDesc ?? text,
      states.filter((state) => state !== undefined),
    );
  }

  /** Updates the label, which says whether the category is hidden. */
  updateAriaLabel(): void {
    // Uses the same condition as the renderer does for the 'img' role, so that role and label go
    // together.
    if (this.isNavigable()) this.#nodes.target.setAriaProperty('label', this.getAriaLabel());
  }

  /**
   * Only keyboard events move on to another of the legend's keyboard objects. For other events,
   * the item itself stays the current one.
   */
  getNextNavigable(event: BaseEvent): Peer | undefined {
    return isKeyboardEvent(event)
      ? KeyboardHandler.getNextNavigable<Peer>(this, event, this.#legend.__getKeyboardObjects(), {
          ignoresBounds: true,
        })
      : this;
  }

  /**
   * Uses the target, so the box includes the margin around the item. If no space is given, the
   * legend serves as the space.
   */
  getKeyboardBoundingBox(space?: Displayable): Rectangle {
    return this.#nodes.target.getDimensions(space ?? this.#legend);
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isShowingFocus;
  }

  showKeyboardFocusEffect(): void {
    const { target } = this.#nodes;
    const parent = target.getParent();
    // Without a parent there is no place for the ring, so the flag stays unchanged too.
    if (!parent) return;
    // The ring takes the bounds that the target has at the first focus. Later calls show the same
    // ring without measuring again.
    this.#focusRing ??= new KeyboardFocusEffect(this.#legend.getCtx(), parent, target.getDimensions());
    this.#focusRing.show();
    this.#isShowingFocus = true;
  }

  /**
   * Can be called before focus was ever shown; then there is no ring to hide and the flag stays
   * false.
   */
  hideKeyboardFocusEffect(): void {
    this.#focusRing?.hide();
    this.#isShowingFocus = false;
  }
}
