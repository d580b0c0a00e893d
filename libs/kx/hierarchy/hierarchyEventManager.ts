/*
 * Turns pointer and keyboard input on tree nodes into highlighting, drilling and updates of the
 * active element. A rollover records the node under the pointer and hands its categories to the
 * rollover handler, whose callbacks can then extend the highlight to the descendants. Double
 * clicks, Enter and certain single clicks lead to `drill`, which passes the node's ID to the view.
 * The keyboard handler sorts keys into navigation, selection and multiple selection.
 */
import type { ManagedComponent, Peer } from '../plx/component/contract.ts';
import type { BaseEvent } from '../plx/input/baseEvent.ts';
import { EventFactory } from '../plx/input/eventFactory.ts';
import { EventManager } from '../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../plx/input/keyboard/keyboardHandler.ts';
import { CategoryRolloverHandler, type HighlightEvent } from '../plx/input/pointer/categoryRolloverHandler.ts';
import type { ToolkitMouseEvent } from '../plx/input/pointer/mouseEvent.ts';
import type { Displayable } from '../plx/scene/displayable.ts';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import { TreeNode, TreeNodePeer } from './treeNode.ts';
import type { TreeViewOptions } from './treeOptions.ts';

const { ENTER, SPACE, OPEN_BRACKET, CLOSE_BRACKET } = ToolkitKeyboardEvent;
/**
 * Milliseconds, used if `hoverBehaviorDelay` yields no time.
 */
const HOVER_DELAY = 200;

interface ViewOfNodes extends ManagedComponent {
  getOptions(): TreeViewOptions;
  getNodes(): readonly Peer[];
  __drill(id: unknown, isFromRoot: boolean): void;
  __highlightBelow(node: Peer | undefined): void;
}

/** In the highlight mode "descendants", doesn't dim the descendants of the node under the pointer. */
export class TreeViewRolloverHandler extends CategoryRolloverHandler {
  constructor(
    callback: (event: HighlightEvent) => void,
    private readonly view: ViewOfNodes,
  ) {
    super(callback);
  }

  /** The node under the pointer. */
  hovered: Peer | undefined;

  protected override GetRolloverCallback(
    ...parameters: Parameters<CategoryRolloverHandler['processEvent']>
  ): () => void {
    return this.#withDescendants(super.GetRolloverCallback(...parameters));
  }

  protected override GetRolloutCallback(
    ...parameters: Parameters<CategoryRolloverHandler['processEvent']>
  ): () => void {
    return this.#withDescendants(super.GetRolloutCallback(...parameters));
  }

  /**
   * The inherited callback has to run first, because `__highlightBelow` sets the highlight of each
   * node anew and must have the last word. The mode and the hovered node are read when the
   * callback runs, not when it's created. After a rollout `hovered` is undefined, so nothing stays
   * dimmed.
   */
  #withDescendants(run: () => void): () => void {
    return () => {
      run();
      if (this.view.getOptions().highlightMode === 'descendants') this.view.__highlightBelow(this.hovered);
    };
  }
}

export class TreeViewEventManager<View extends ViewOfNodes = ViewOfNodes> extends EventManager<View> {
  #rolloverHandler: TreeViewRolloverHandler | undefined;

  protected override CreateCategoryRolloverHandler(callback: (event: HighlightEvent) => void): CategoryRolloverHandler {
    const view = this.getComponent();
    if (!view) return super.CreateCategoryRolloverHandler(callback);
    // Kept in a field of its own because `hovered` doesn't exist on the general
    // `CategoryRolloverHandler` type.
    this.#rolloverHandler = new TreeViewRolloverHandler(callback, view);
    return this.#rolloverHandler;
  }

  override ProcessRolloverEvent(_event: BaseEvent, peer: Peer, isOver: boolean): void {
    const view = this.getComponent();
    const options = view?.getOptions();
    if (!view || !options || options.hoverBehavior !== 'dim' || !(peer instanceof TreeNode)) return;
    const categories = isOver ? [...peer.getCategories()] : [];
    // The view highlights these categories again at the end of a render, so the option has to
    // follow the pointer. A rollout empties it.
    options.highlightedCategories = categories;
    const handler = this.RolloverHandler;
    // Set before the event is processed, since the callbacks of the handler read it.
    if (this.#rolloverHandler) this.#rolloverHandler.hovered = isOver ? peer : undefined;
    handler.processEvent(EventFactory.newCategoryHighlightEvent(categories, isOver), () => view.getNodes(), {
      firstDelay: CSSStyle.getTimeMilliseconds(options.hoverBehaviorDelay) ?? HOVER_DELAY,
      isAnyMatch: options.highlightMatch === 'any',
    });
  }

  /** Screen readers get the node itself, whichever of its shapes is under the pointer. */
  override UpdateActiveElement(peer: Peer, displayable?: Displayable): void {
    super.UpdateActiveElement(peer, peer instanceof TreeNode ? undefined : displayable);
  }

  /** Updates the active element after the click has changed the selection. */
  protected override OnClick(event: ToolkitMouseEvent): void {
    // Looked up before the click is processed, because a listener may respond by rendering the
    // view, which replaces its nodes.
    const peer = this.GetLogicalObject(event.target);
    super.OnClick(event);
    if (peer instanceof TreeNode && peer.isDrawn()) this.UpdateActiveElement(peer);
  }

  /** A single click drills if it's on the name of a group, or on a node that can't be selected. */
  protected override OnClickInternal(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    const isGroupName = peer instanceof TreeNodePeer && peer.isDrillable();
    // A group that can be selected thus needs a double click outside its name, as a single click
    // there is left to the selection.
    if (isGroupName || (peer instanceof TreeNode && peer.isDrillable() && !peer.isSelectable())) this.drill(peer);
  }

  protected override OnDblClickInternal(event: ToolkitMouseEvent): void {
    this.drill(this.GetLogicalObject(event.target));
  }

  /** Drilling into the displayed root leads back up. */
  protected drill(peer: Peer | undefined): void {
    // The name of a node has its own peer, so it's first resolved to the node. For the displayed
    // root, the view ignores the ID as a target and takes the nearest ancestor instead; without
    // ancestors it dispatches nothing.
    const node = peer instanceof TreeNodePeer ? peer.node : peer;
    if (node instanceof TreeNode && node.isDrillable()) this.getComponent()?.__drill(node.getId(), node.isRootNode());
  }

  override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    const focus = this.getFocus();
    // Enter is consumed even if the focused node can't be drilled. With Ctrl, or without a focus,
    // the inherited handling applies.
    if (event.keyCode !== ENTER || event.ctrlKey || !focus) return super.ProcessKeyboardEvent(event);
    this.drill(focus);
    EventManager.consumeEvent(event);
    return true;
  }
}

/** Arrow keys move between neighbors. Arrow keys with Alt, and the bracket keys, move between levels. */
export class TreeViewKeyboardHandler extends KeyboardHandler {
  override isNavigationEvent(event: ToolkitKeyboardEvent): boolean {
    return super.isNavigationEvent(event) || event.keyCode === OPEN_BRACKET || event.keyCode === CLOSE_BRACKET;
  }

  override isSelectionEvent(event: ToolkitKeyboardEvent): boolean {
    // With Ctrl, a navigation key can move the focus without selecting, and Ctrl+Space then counts
    // as a multiple selection.
    return this.isNavigationEvent(event) && !event.ctrlKey;
  }

  override isMultiSelectEvent({ keyCode, ctrlKey }: ToolkitKeyboardEvent): boolean {
    return keyCode === SPACE && ctrlKey;
  }
}
