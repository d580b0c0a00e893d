/*
 * Draws the path to a displayed node as a row of texts, and fires a drill event when the user
 * opens one of the earlier crumbs by mouse or keyboard. Rendering rebuilds the texts and
 * associates each with a peer, which holds the crumb's id and whether it can be opened. The event
 * manager finds that peer again from the clicked or focused text. Tab moves an index kept by the
 * trail, and Enter opens the crumb at this index. Rendering removes all children, so
 * `widenTargets` has to be called again after each `render`.
 */
import type { EventCallback, Id } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardFocusEffect } from '../../plx/input/keyboard/keyboardFocusEffect.ts';
import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { SimpleObjPeer } from '../../plx/input/simpleObjPeer.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { Agent } from '../../plx/util/agent.ts';

/**
 * Space on either side of a separator, in pixels. Click areas also extend this far beyond their
 * crumb.
 */
const CRUMB_GAP = 6;
/** Minimum height of the area in which a crumb can be clicked, in pixels. */
export const TARGET_HEIGHT = 24;
/** Height of that area on touch devices, in pixels. It can overlap the content below, which stays clickable. */
const TOUCH_TARGET_HEIGHT = 44;

export interface Crumb {
  readonly id?: Id;
  readonly label?: string | undefined;
}

export interface BreadcrumbsOptions {
  readonly labelStyle?: CSSStyle;
  readonly labelStyleOver?: CSSStyle;
  readonly labelStyleDown?: CSSStyle;
  /** Style of the last crumb, which represents the displayed node. */
  readonly disabledLabelStyle?: CSSStyle;
}

/** Peer of a crumb. If the crumb is truncated, its tooltip shows the whole text. */
export class BreadcrumbPeer extends SimpleObjPeer {
  /**
   * Stays false until the trail is drawn, which sets it for all crumbs except the last.
   */
  #isDrillable = false;
  #isTruncated = false;

  constructor(
    private readonly trail: Breadcrumbs,
    private readonly crumb: Crumb,
    private readonly node: OutputText,
  ) {
    super();
  }

  getId(): Id {
    return this.crumb.id;
  }

  isDrillable(): boolean {
    return this.#isDrillable;
  }

  setDrillable(isDrillable: boolean): void {
    this.#isDrillable = isDrillable;
  }

  setTruncated(isTruncated: boolean): void {
    this.#isTruncated = isTruncated;
  }

  getDisplayable(): Displayable {
    return this.node;
  }

  override getTooltip(): string | undefined {
    return this.#isTruncated ? this.crumb.label : undefined;
  }

  getAriaLabel(): string | undefined {
    return this.crumb.label;
  }

  isSelectable(): boolean {
    return this.#isDrillable;
  }

  showHoverEffect(): void {
    this.node.setCSSStyle(this.trail.getOptions().labelStyleOver);
  }

  hideHoverEffect(): void {
    this.node.setCSSStyle(this.trail.getOptions().labelStyle);
    // Runs after the normal style is set, so this attribute doesn't outlast the hover, whichever
    // style put it there.
    this.node.getElem().removeAttribute(CSSStyle.TEXT_DECORATION);
  }
}

/** The path from the top of a tree to the displayed node. All crumbs except the last one lead back up. */
export class Breadcrumbs extends Container {
  readonly #eventManager: BreadcrumbsEventManager;
  #options: BreadcrumbsOptions;
  #items: readonly Crumb[] = [];
  /**
   * Texts of the last drawing, in the same order as `#items`, so an index is valid for both.
   */
  #crumbs: readonly OutputText[] = [];
  /**
   * Index of the crumb with the keyboard focus, or -1 if none has it.
   */
  #focusedIndex = -1;
  #ring: KeyboardFocusEffect | undefined;

  constructor(context: Context, callback: EventCallback | undefined, options: BreadcrumbsOptions = {}) {
    super(context, 'g', `breadcrumbs1000${Math.floor(Math.random() * 1e9)}`);
    this.#options = options;
    this.#eventManager = new BreadcrumbsEventManager(context, callback, this);
    this.#eventManager.addListeners(this);
  }

  getEventManager(): BreadcrumbsEventManager {
    return this.#eventManager;
  }

  getOptions(): BreadcrumbsOptions {
    return this.#options;
  }

  setOptions(options: BreadcrumbsOptions): void {
    this.#options = options;
  }

  /** Without `items`, draws the previous ones again. */
  render(items: readonly Crumb[] | undefined, width: number): void {
    // Copied, so that later changes to the caller's array don't show up when the trail is drawn
    // again.
    if (items) this.#items = [...items];
    this.removeChildren();
    this.#crumbs = this.#draw(width);
  }

  /** If there isn't enough space for all crumbs, each gets an equal share of the space that the separators leave. */
  #draw(width: number): readonly OutputText[] {
    const context = this.getCtx();
    const { labelStyle, disabledLabelStyle } = this.#options;
    const isRightToLeft = Agent.isRightToLeft(context);
    const lastIndex = this.#items.length - 1;
    const texts = this.#items.map(({ label }, index) => {
      const text = new OutputText(context, label);
      text.setCSSStyle(index === lastIndex ? disabledLabelStyle : labelStyle);
      if (isRightToLeft) text.alignRight();
      return text;
    });
    const separator = (x: number) => {
      const text = new OutputText(context, isRightToLeft ? '\u2039' : '\u203a', x);
      text.setCSSStyle(disabledLabelStyle);
      text.setHorizAlignment(isRightToLeft ? 'right' : 'left');
      return text;
    };
    // This separator is only measured and never added. The gap covers its width plus the space on
    // both sides: 4 + 2 * 6 = 16 for a separator 4 pixels wide.
    const gap = separator(0).getDimensions().w + 2 * CRUMB_GAP;
    // With a width of 200, three crumbs and a gap of 16, 200 - 2 * 16 = 168 pixels remain. Crumbs
    // that need 180 in total are too wide, so each may take up to 168 / 3 = 56. Without items,
    // `lastIndex` is -1, but then there are no texts to fit or place.
    const availableWidth = width - gap * lastIndex;
    const isTooWide = texts.reduce((sum, text) => sum + text.getDimensions().w, 0) > availableWidth;
    let currentOffset = 0;
    for (const [index, text] of texts.entries()) {
      const peer = new BreadcrumbPeer(this, this.#items[index] ?? {}, text);
      // The trail is passed along as the container for the text, which isn't added anywhere else
      // in this loop. If the result is false, the crumb takes up no width below, but its gap still
      // counts.
      const isShown = TextUtils.fitText(
        text,
        isTooWide ? availableWidth / texts.length : width,
        Number.POSITIVE_INFINITY,
        this,
      );
      // Offsets count from the side where reading starts. From right to left, an offset of 30 in a
      // width of 200 becomes x = 170, and the text, aligned right, extends leftwards from there.
      const toX = (offset: number) => (isRightToLeft ? width - offset : offset);
      text.setX(toX(currentOffset));
      peer.setTruncated(text.isTruncated());
      peer.setDrillable(index < lastIndex);
      text.setAriaProperty('hidden', undefined);
      // The last crumb has a peer too, for its label and tooltip, but gets no link role or
      // pointer, as it leads nowhere.
      if (index < lastIndex) {
        text.setCursor('pointer');
        text.setAriaRole('link');
      }
      this.#eventManager.associate(text, peer);
      currentOffset += isShown ? text.getDimensions().w : 0;
      // After a crumb 40 pixels wide at offset 0, a separator 4 pixels wide goes to 46. Adding the
      // gap of 16 to 40 puts the next crumb at 56, which leaves 6 pixels on both sides of the
      // separator.
      if (index < lastIndex) this.addChild(separator(toX(currentOffset + CRUMB_GAP)));
      currentOffset += gap;
    }
    return texts;
  }

  /**
   * Adds invisible areas that make the crumbs easier to click. Anything drawn later covers these areas, and stays
   * clickable.
   */
  widenTargets(): void {
    const height = Agent.isTouchDevice() ? TOUCH_TARGET_HEIGHT : TARGET_HEIGHT;
    for (const crumb of this.#crumbs.slice(0, -1)) {
      const { x, w } = crumb.getDimensions(this);
      // A crumb at x = 56 that is 40 pixels wide gets an area from 50 to 102, so it reaches up to
      // the separators but doesn't cover them.
      const target = new Rect(this.getCtx(), x - CRUMB_GAP, 0, w + 2 * CRUMB_GAP, height);
      target.setInvisibleFill();
      target.setCursor('pointer');
      // Sharing the crumb's peer makes a click on the area open the same crumb as a click on its
      // text.
      this.#eventManager.associate(target, this.#eventManager.GetLogicalObject(crumb));
      // Index 0 puts the area behind the texts and separators that are already there.
      this.addChildAt(target, 0);
    }
  }

  getNumCrumbs(): number {
    return this.#items.length;
  }

  getCurrentCrumbIndex(): number {
    return this.#focusedIndex;
  }

  getCrumb(index: number): OutputText | undefined {
    return this.#crumbs[index];
  }

  getCrumbIndex(crumb: Displayable): number {
    // Gives -1 for anything but a crumb's text, including the invisible click areas and the
    // separators.
    return crumb instanceof OutputText ? this.#crumbs.indexOf(crumb) : -1;
  }

  /** Moves the keyboard focus to the next crumb. Returns its index, or -1 if the focus leaves the trail. */
  updateCrumbFocus(isBackwards: boolean): number {
    // Index of the last crumb that can be opened, since the final one is skipped. It is negative
    // for fewer than two items, and then no crumb can get the focus.
    const lastIndex = this.#items.length - 2;
    const start = isBackwards ? lastIndex : 0;
    // With four crumbs, Tab visits 0, 1 and 2, and the following 3 exceeds the limit and becomes
    // -1. Shift+Tab starts at 2 and leaves after 0.
    const next = this.#focusedIndex < 0 ? start : this.#focusedIndex + (isBackwards ? -1 : 1);
    // Has to come after `next` is computed and before the new index is stored, because it resets
    // the index to -1.
    this.hideKeyboardFocusEffect();
    this.#focusedIndex = next < 0 || next > lastIndex ? -1 : next;
    const crumb = this.getCrumb(this.#focusedIndex);
    const peer = this.#eventManager.GetLogicalObject(crumb);
    if (crumb && peer instanceof BreadcrumbPeer && peer.isDrillable()) {
      const { x, y, w, h } = crumb.getDimensions();
      this.#ring = new KeyboardFocusEffect(this.getCtx(), this, new Rectangle(x - 1, y - 1, w + 2, h + 2), {
        matrix: crumb.getMatrix(),
      });
      this.#ring.show();
    }
    return this.#focusedIndex;
  }

  hideKeyboardFocusEffect(): void {
    // Forgetting the position makes the next Tab enter the trail from one of its ends again.
    this.#focusedIndex = -1;
    this.#ring?.hide();
    this.#ring = undefined;
  }

  override destroy(): void {
    this.#eventManager.destroy();
    super.destroy();
  }
}

/**
 * Turns input on the trail into drill events. Clicks and Enter both go through `#open`, which
 * decides whether a crumb leads anywhere.
 */
export class BreadcrumbsEventManager extends EventManager {
  readonly #trail: Breadcrumbs;

  constructor(context: Context, callback: EventCallback | undefined, trail: Breadcrumbs) {
    super(context, callback);
    this.#trail = trail;
  }

  /** Stops the event, because the view would treat it as a click beside its nodes. */
  protected override OnClick(event: ToolkitMouseEvent): void {
    super.OnClick(event);
    event.stopPropagation();
    // The target may be a crumb's text or the invisible area behind it, as both are associated
    // with the same peer.
    this.#open(event.target);
  }

  override hideKeyboardFocusEffect(): void {
    this.#trail.hideKeyboardFocusEffect();
  }

  /** Handles every key except a Tab that leaves the trail. */
  override handleKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    if (event.keyCode === ToolkitKeyboardEvent.TAB) {
      const crumb = this.#trail.getCrumb(this.#trail.updateCrumbFocus(event.shiftKey));
      // The index is -1 here, so no crumb was found. The event isn't consumed, which lets the
      // focus move on out of the trail.
      if (!crumb) return false;
      const peer = this.GetLogicalObject(crumb);
      if (peer) this.UpdateActiveElement(peer, crumb);
    } else if (event.keyCode === ToolkitKeyboardEvent.ENTER) {
      // Without a focused crumb the index is -1 and nothing opens, but the key is still consumed
      // below.
      this.#open(this.#trail.getCrumb(this.#trail.getCurrentCrumbIndex()));
    }
    EventManager.consumeEvent(event);
    return true;
  }

  #open(crumb: Displayable | undefined): void {
    const peer = crumb && this.GetLogicalObject(crumb);
    // Filters out the last crumb, whose peer isn't drillable, and targets without a breadcrumb
    // peer.
    if (peer instanceof BreadcrumbPeer && peer.isDrillable()) {
      this.FireEvent(EventFactory.newBreadcrumbsDrillEvent(peer.getId()), this.#trail);
    }
  }
}
