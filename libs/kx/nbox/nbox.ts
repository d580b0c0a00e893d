/*
 * Draws a grid of cells with nodes, and carries selection, focus, scroll positions and options
 * from one render to the next. A render builds a new model from the options, draws a whole new
 * picture beside the old one, restores selection and focus, and leaves the old picture in place
 * until the animation no longer needs it. User actions arrive through `processEvent` and
 * `changeOptions`, which update the options and report to the application; `changeOptions` ends
 * with a render event. Queries such as `isScrolling` read the current picture, and find nothing
 * before the first render.
 */
import { compareValues } from '../kernel/equality.ts';
import { shouldSkipAnimation } from '../plx/anim/animator.ts';
import { BlackBoxAnimationHandler } from '../plx/anim/blackBoxAnimationHandler.ts';
import { Playable } from '../plx/anim/playable.ts';
import { BaseComponent } from '../plx/component/baseComponent.ts';
import type { ComponentEvent, EventCallback, Id, Peer } from '../plx/component/contract.ts';
import { SimpleScrollableContainer } from '../plx/controls/simpleScrollableContainer.ts';
import { Rectangle } from '../plx/geom/rectangle.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { Container } from '../plx/scene/container.ts';
import type { Context } from '../plx/scene/context.ts';
import { ToolkitUtils } from '../plx/scene/toolkitUtils.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import { ThemeColors } from '../plx/style/themeColors.ts';
import { Agent } from '../plx/util/agent.ts';
import { KeyAwareSet } from '../providers/keys/keyAwareSet.ts';
import { NBoxModel } from './model/nboxModel.ts';
import { NBoxAutomation } from './nboxAutomation.ts';
import { NBoxDataAnimationHandler, NBoxScene } from './nboxDataAnimationHandler.ts';
import { NBoxDefaults } from './nboxDefaults.ts';
import { NBoxEventManager, NBoxKeyboardHandler } from './nboxEventManager.ts';
import { NBoxNavigation } from './nboxNavigation.ts';
import type { NBoxLayoutValues, NBoxOptions, NBoxStyles } from './nboxOptions.ts';
import { type NBoxPicture, NBoxRenderer } from './nboxRenderer.ts';
import type { NBoxCategoryNode } from './parts/categoryNode.ts';
import { NBoxCell } from './parts/nboxCell.ts';
import { NBoxNode } from './parts/nboxNode.ts';
import { NBoxOverflowButton } from './parts/overflowButton.ts';
import type { NBoxView } from './parts/view.ts';

/** Shows people, or other nodes, in a grid, positioned by two of their properties. */
export class NBox extends BaseComponent<NBoxOptions> implements NBoxView {
  protected override readonly Defaults: NBoxDefaults;
  protected override EventManager: NBoxEventManager;
  /**
   * Replaced in each render, so don't keep a reference to it: the animation compares the former
   * model with the new one.
   */
  model = new NBoxModel({});
  readonly #themeColors = new ThemeColors(this.getCtx().getContainer());
  /** Patterns by class name. Cached for each render, since reading one can trigger a browser layout. */
  readonly #patterns = new Map<string, string>();
  #picture: NBoxPicture | undefined;
  /** Scroll panes of the current and the previous picture, by part: the index of a cell, or the id of a drawer. */
  #scrollers = new Map<string, SimpleScrollableContainer>();
  /**
   * Starts as the same empty map. From the first render on, the two maps differ.
   */
  #formerScrollers = this.#scrollers;
  /** Id of the part to focus after the next render. */
  #nextFocusId: Id;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.setId(`nbox1000${Math.floor(Math.random() * 1e9)}`);
    this.Defaults = new NBoxDefaults(context);
    this.EventManager = new NBoxEventManager(context, (event) => this.processEvent(event), this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new NBoxKeyboardHandler(this.EventManager));
  }

  override getEventManager(): NBoxEventManager {
    return this.EventManager;
  }

  getLayout(): NBoxLayoutValues {
    const { __layout: layout } = this.Options;
    if (!layout) throw new Error('The layout values are missing');
    return layout;
  }

  getStyles(): NBoxStyles {
    return this.Options.styleDefaults ?? {};
  }

  resolveColor(color: string): string {
    return this.#themeColors.resolve(color);
  }

  /**
   * A result equal to the class name means that there is no pattern. It's cached too, so that the
   * lookup isn't repeated for that class during the render.
   */
  getAvatarPattern(className: string): string | undefined {
    let pattern = this.#patterns.get(className);
    if (pattern === undefined) {
      pattern = ToolkitUtils.getImageUrl(this.getCtx(), className);
      this.#patterns.set(className, pattern);
    }
    return pattern === className ? undefined : pattern;
  }

  getPicture(): NBoxPicture | undefined {
    return this.#picture;
  }

  /**
   * Without options, this redraws with the current ones. The order matters: focus and the old
   * picture are read first, the model needs the merged options, and selection and focus need the
   * new picture.
   */
  override render(options?: NBoxOptions, width = this.Width, height = this.Height): void {
    this.StopAnimation();
    // Read before anything is replaced, since removing the focused element would also remove the
    // focus from the container.
    const hadFocus = this.getCtx().getContainer().matches(':focus-within');
    const isFocusMarked = this.EventManager.getFocus()?.isShowingKeyboardFocusEffect?.() ?? false;
    const oldPicture = this.#picture;
    const oldModel = this.model;
    // A mere redraw, such as after a change of size, isn't animated unless it's the first one.
    const isNew = options !== undefined || !oldPicture;
    this.SetOptions(options);
    [this.Width, this.Height] = [width, height];
    this.getCtx().hideTooltips();
    // Both caches are filled again while drawing, so that changed themes or style sheets take
    // effect.
    this.#themeColors.clear();
    this.#patterns.clear();
    this.model = new NBoxModel(this.Options);
    if (this.model.hasInvalidMaximum) this.#clear('maximizedRow', 'maximizedColumn');
    // Without nodes, it's unknown whether there will be groups.
    if (this.Options._drawer && !this.model.isGrouped && this.model.nodes.length > 0) this.#clear('_drawer');
    this.setSelectionMode(this.Options.selectionMode);
    // Must come before `#draw`: `createScroller` looks up panes in the former map and stores them
    // in the new one. Panes of parts that aren't drawn again are dropped after one more render.
    this.#formerScrollers = this.#scrollers;
    this.#scrollers = new Map();
    const container = new Container(this.getCtx());
    // The old container stays in the tree for now, since `#animate` measures the old nodes in
    // their places.
    this.addChild(container);
    const newPicture = this.#draw(container);
    // Has to be set before `select`, which finds the nodes and bubbles through this field.
    this.#picture = newPicture;
    this.select(this.Options.selection ?? []);
    this.#setFocus(newPicture);
    // No animations while the user scrolls or presses something.
    const isUserScrolling = [...this.#scrollers.values()].some((pane) => pane.isDragged());
    const animation =
      isNew && !isUserScrolling && !this.isPressed() ? this.#animate(newPicture, oldPicture, oldModel) : undefined;
    // Only the listeners are removed: a press ends the animation, and must then reach the part under the pointer.
    if (animation) this.EventManager.removeListeners(this);
    this.FinishRender(animation?.playable, () => {
      if (animation) this.EventManager.addListeners(this);
      // The old parts can take part in the animation, so they are destroyed here and not right
      // after drawing.
      for (const removed of [oldPicture?.container, animation?.deleteContainer]) {
        removed?.removeFromParent();
        removed?.destroy();
      }
      // A render must not take the focus from another element of the page, so it's shown again
      // only if it was here before.
      if (hadFocus) this.EventManager.showFocus(isFocusMarked);
    });
  }

  /**
   * Keeps a drag alive across renders. A pane that is being dragged is emptied and used again if
   * its size is unchanged; replacing it would break off the gesture. Otherwise, a new pane follows
   * the former one, if there is one. For example, a dragged pane of 200 by 300 is kept for 200 by
   * 300, but replaced for 200 by 250.
   */
  createScroller(partId: string, width: number, height: number): SimpleScrollableContainer {
    const former = this.#formerScrollers.get(partId);
    const isSameSize = former?.getWidth() === width && former.getHeight() === height;
    let pane = former;
    if (pane?.isDragged() && isSameSize) pane.getScrollingPane().removeChildren();
    else {
      pane = new SimpleScrollableContainer(this.getCtx(), width, height);
      if (former) pane.followPane(former);
    }
    this.#scrollers.set(partId, pane);
    return pane;
  }

  /**
   * Without data, a text is drawn instead of the grid. With data but no nodes, the text replaces
   * the grid only if `emptyText` is set; otherwise the empty cells are drawn. The text case still
   * returns a picture, with empty collections, so that other methods need no special case for it.
   */
  #draw(container: Container): NBoxPicture {
    const bounds = new Rectangle(0, 0, this.Width, this.Height);
    const { emptyText, translations } = this.Options;
    const showsEmptyText = emptyText !== undefined && this.model.nodes.length === 0;
    if (this.model.hasData && !showsEmptyText) return new NBoxRenderer(this, container).render(bounds);
    const text = emptyText ?? translations?.labelNoData ?? '';
    BaseComponent.renderEmptyText(container, text, bounds, this.EventManager, this.Options._statusMessageStyle);
    return { container, cells: [], nodes: new Map(), bubbles: [], overflows: new Map(), drawer: undefined };
  }

  /**
   * Unlike `changeOptions`, this sends no render event, because it's called while a render is
   * already running.
   */
  #clear(...names: readonly ('maximizedRow' | 'maximizedColumn' | '_drawer')[]): void {
    for (const name of names) {
      this.Options[name] = null;
      this.dispatchEvent(EventFactory.newOptionChangeEvent(name, null));
    }
  }

  /** If all members of a bubble are selected, the bubble is selected instead. */
  override select(selection: readonly Id[]): void {
    // The options keep the ids of the nodes as given. The replacement by bubbles below is just for
    // the display.
    this.#storeSelection(selection);
    const selectedIds = new KeyAwareSet(selection);
    for (const { group } of this.#picture?.bubbles ?? []) {
      const ids = this.model.getMembers(group).map(({ id }) => id);
      const isOpen = this.#picture?.drawer?.group.id === group.id;
      // The members of an open group are shown one by one in the drawer, so they stay selected
      // themselves. For a closed group with the members a and b, the selection a, b, c becomes c
      // and the id of the group.
      if (isOpen || !ids.every((id) => selectedIds.has(id))) continue;
      for (const id of ids) selectedIds.delete(id);
      selectedIds.add(group.id);
    }
    this.getSelectionHandler()?.processInitialSelections([...selectedIds], this.getNodeDisplayables());
  }

  /**
   * The drawer's label is updated after the option is stored. This doesn't change which parts look
   * selected.
   */
  #storeSelection(selection: readonly Id[]): void {
    this.Options.selection = selection;
    this.#picture?.drawer?.updateAriaLabel();
  }

  /**
   * Updates the existing parts in place, without a render.
   */
  override highlight(categories: readonly string[]): void {
    this.Options.highlightedCategories = categories;
    for (const cell of this.#picture?.cells ?? []) cell.renderHeader();
    for (const part of this.getNodeDisplayables()) part.updateHighlight();
  }

  getNodeDisplayables(): readonly (NBoxNode | NBoxCategoryNode)[] {
    return [...(this.#picture?.nodes.values() ?? []), ...(this.#picture?.bubbles ?? [])];
  }

  /** Reports the selection to the application with the ids of nodes, never of bubbles. */
  processEvent(event: ComponentEvent): void {
    if (event.type === 'categoryHighlight') this.highlight(event.categories);
    // Events of other types are passed on unchanged. A selection event is replaced by a new one,
    // since its ids can belong to bubbles.
    if (event.type !== 'selection' || !event.selection) {
      this.dispatchEvent(event);
      return;
    }
    const selection = this.model.toNodeIds(event.selection);
    this.#storeSelection(selection);
    this.dispatchEvent(EventFactory.newSelectionEvent(selection));
  }

  /** Returns the ids of all nodes that a drag of this part moves. */
  __getDragTransferable(part: Peer): readonly Id[] {
    // Dragging a part that isn't selected selects it first, so that the ids below include it.
    if (!part.isSelected?.()) this.EventManager.ProcessSelectionEventHelper(part, false);
    return this.model.toNodeIds(this.getSelectionHandler()?.getSelectedIds() ?? []);
  }

  /**
   * Stores and reports each change, then asks for a single render after the last one. The values
   * replace the old ones as a whole; nested objects aren't merged. The id in `focus` waits for the
   * next render, and leaving it out discards an earlier one.
   */
  changeOptions(changes: Readonly<Record<string, unknown>>, focus?: Id): void {
    this.#nextFocusId = focus;
    if (this.Options.hoverBehavior === 'dim') this.EventManager.endRollover();
    for (const [key, value] of Object.entries(changes)) {
      Object.assign(this.Options, { [key]: value });
      this.dispatchEvent(EventFactory.newOptionChangeEvent(key, value));
    }
    this.dispatchEvent(EventFactory.newRenderEvent());
  }

  /** Whether the user can scroll through nodes. */
  isScrolling(): boolean {
    const { drawer, cells = [] } = this.#picture ?? {};
    // An open drawer takes precedence over a maximized cell, as in `closeTop`.
    const pane = drawer?.getScroller() ?? cells.find((cell) => cell.isMaximized)?.getScroller();
    return pane?.hasScrollingContent() ?? false;
  }

  /** Whether there is a drawer or a maximized cell that the user can close. */
  isCovered(): boolean {
    const { drawer, cells = [] } = this.#picture ?? {};
    return drawer !== undefined || cells.some((cell) => cell.isMaximized && cell.isDoubleClickable());
  }

  /**
   * Closes one layer per call: with a drawer open over a maximized cell, the cell stays maximized
   * until the next call.
   */
  closeTop(): void {
    const { drawer, cells = [] } = this.#picture ?? {};
    if (drawer) drawer.closeDrawer();
    else cells.find((cell) => cell.isMaximized)?.handleDoubleClick();
  }

  /**
   * Finds the part of the new picture that takes over the focus, since the previously focused part
   * belongs to the old one. The order of preference is in the last line; without any match, the
   * focus is set to undefined.
   */
  #setFocus({ cells, bubbles, overflows, drawer }: NBoxPicture): void {
    const previousFocus = this.EventManager.getFocus();
    const requestedId = this.#nextFocusId;
    // The request is valid for one render. Later renders follow the part that has the focus by
    // then.
    this.#nextFocusId = undefined;
    const sameCell = previousFocus instanceof NBoxCell ? cells[previousFocus.index] : undefined;
    const nodes = this.getNodeDisplayables();
    const id = requestedId ?? previousFocus?.getId?.();
    const focusedNode = id === undefined ? undefined : nodes.find((node) => compareValues(node.getId(), id));
    // With an open drawer, the focus stays on a node, or else goes to the drawer. A bubble with
    // the requested id is passed over.
    const openedPart = drawer && focusedNode instanceof NBoxNode ? focusedNode : drawer;
    // The index -1 finds neither a button nor a cell. If the button is gone because the nodes fit
    // now, its cell gets the focus.
    const fullCellIndex = previousFocus instanceof NBoxOverflowButton ? previousFocus.getParentCell().index : -1;
    const overflow = overflows.get(fullCellIndex) ?? cells[fullCellIndex];
    const largestBubble = this.model.isWithinCell ? undefined : bubbles[0];
    // With 3 columns and 3 rows, this is index 3 * (3 - 1) = 6, the first of the last three cells.
    const firstCell = cells[this.model.columns.length * (this.model.rows.length - 1)];
    this.EventManager.setFocus(openedPart ?? focusedNode ?? sameCell ?? overflow ?? largestBubble ?? firstCell);
  }

  getNeighbour(from: Peer, keyCode: number): Peer | undefined {
    const picture = this.#picture;
    const isRightToLeft = Agent.isRightToLeft(this.getCtx());
    return picture && new NBoxNavigation(picture, this.model, isRightToLeft).getNeighbour(from, keyCode);
  }

  /**
   * Chooses between three kinds of animation: showing the first picture, replacing the old picture
   * as a whole, and, for `auto`, moving the single nodes. Returns undefined if nothing is to be
   * animated.
   */
  #animate(
    next: NBoxPicture,
    old: NBoxPicture | undefined,
    oldModel: NBoxModel,
  ): { readonly playable: Playable; readonly deleteContainer?: Container } | undefined {
    const context = this.getCtx();
    if (shouldSkipAnimation(context)) return undefined;
    const { animationOnDisplay, animationOnDataChange, animationDuration, styleDefaults } = this.Options;
    const time = CSSStyle.getTimeMilliseconds(styleDefaults?.animationDuration ?? animationDuration) ?? 0;
    // The animation classes get seconds: 500 milliseconds become 0.5.
    const duration = time / 1000;
    const bounds = new Rectangle(0, 0, this.Width, this.Height);
    if (!old) {
      const type = animationOnDisplay === 'auto' ? BlackBoxAnimationHandler.ALPHA_FADE : animationOnDisplay;
      const playable = BlackBoxAnimationHandler.getInAnimation(context, type, next.container, bounds, duration);
      return playable && { playable };
    }
    if (animationOnDataChange !== 'auto') {
      const type = animationOnDataChange;
      const playable = BlackBoxAnimationHandler.getCombinedAnimation(
        context,
        type,
        old.container,
        next.container,
        bounds,
        duration,
      );
      return playable && { playable };
    }
    // Added after the new picture, so it lies above it. The caller destroys it together with the
    // old picture.
    const deleteContainer = new Container(context);
    this.addChild(deleteContainer);
    const scenes = [new NBoxScene(old, oldModel), new NBoxScene(next, this.model)] as const;
    const handler = new NBoxDataAnimationHandler(context, deleteContainer, duration, ...scenes);
    handler.animate();
    // Must follow `animate`, which reads the positions of the old nodes on the stage.
    old.container.removeFromParent();
    const playable = handler.getAnimation(true);
    // Nodes that move between cells are lifted out of their parents for the animation, and have to
    // return to them at its end.
    Playable.appendOnEnd(playable, () => handler.restoreNodes());
    return { playable, deleteContainer };
  }

  override getAutomation(): NBoxAutomation {
    return new NBoxAutomation(this);
  }
}
