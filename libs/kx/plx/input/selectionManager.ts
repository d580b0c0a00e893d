import type { Peer } from '../component/contract.ts';
import type { Point } from '../geom/point.ts';
import type { Displayable } from '../scene/displayable.ts';
import type { BaseEvent } from './baseEvent.ts';
import { CategoryRolloverHandler, type HighlightEvent } from './categoryRolloverHandler.ts';
import { EventFactory } from './eventFactory.ts';
import type { ItemMenu, ItemMenuEntry, ItemMenuEvent } from './itemMenu.ts';
import type { ManagedComponent } from './peerManager.ts';
import type { SelectionHandler } from './selectionHandler.ts';
import { TipManager } from './tipManager.ts';

/** Selects what the user clicks, highlights what he points at, and offers the menu of an item. */
export abstract class SelectionManager<
  Component extends ManagedComponent = ManagedComponent,
> extends TipManager<Component> {
  static readonly CLEAR_SELECTION_ACTION_TYPE = 'clearSelectionActionType';

  /** From when the menu closes until the next finger comes down: that tap was for the menu. */
  protected isPopupJustClosed = false;
  #selectionHandler: SelectionHandler | undefined;
  #rolloverHandler: CategoryRolloverHandler | undefined;
  #isInActionPopup = false;

  setSelectionHandler(handler: SelectionHandler | undefined): void {
    this.#selectionHandler = handler;
  }

  /** Components that select in several places answer by the item. */
  getSelectionHandler(_peer?: Peer): SelectionHandler | undefined {
    return this.#selectionHandler;
  }

  ProcessSelectionEventHelper(peer: Peer | undefined, isAdding: boolean): void {
    if (this.getSelectionHandler(peer)?.processClick(peer, isAdding)) this.fireSelectionEvent(peer);
  }

  fireSelectionEvent(peer?: Peer): void {
    const handler = this.getSelectionHandler(peer);
    if (handler) this.FireEvent(EventFactory.newSelectionEvent(handler.getSelectedIds()));
  }

  get RolloverHandler(): CategoryRolloverHandler {
    this.#rolloverHandler ??= this.CreateCategoryRolloverHandler((event) => this.FireEvent(event, this.getComponent()));
    return this.#rolloverHandler;
  }

  /** To be called before the picture changes: what was under the pointer says nothing about the items that come. */
  endRollover(): void {
    const component = this.getComponent();
    if (!component) return;
    this.RolloverHandler.destroy();
    component.getOptions().highlightedCategories = [];
    this.FireEvent(EventFactory.newCategoryHighlightEvent([], false), component);
  }

  isInActionPopup(): boolean {
    return this.#isInActionPopup;
  }

  setCustomTooltipManager(menu: ItemMenu | undefined): void {
    this.CustomTooltipManager?.removeTooltipEventListener('actionTooltipStarted', this.#onMenuStarted);
    this.CustomTooltipManager?.removeTooltipEventListener('actionTooltipClosed', this.#onMenuClosed);
    this.CustomTooltipManager = menu;
    menu?.addTooltipEventListener('actionTooltipStarted', this.#onMenuStarted);
    menu?.addTooltipEventListener('actionTooltipClosed', this.#onMenuClosed);
  }

  addActionTooltipMenuItem(id: string, text: string, listener: ItemMenuEntry['listener']): void {
    this.CustomTooltipManager?.addMenuItem({ id, text, listener });
  }

  /** Lets those who select by touch take back the selection of several items at once. */
  addClearAllActionItem(): void {
    const id = SelectionManager.CLEAR_SELECTION_ACTION_TYPE;
    if (this.CustomTooltipManager?.getMenuItems().at(-1)?.id !== id) {
      this.addActionTooltipMenuItem(id, this.GetClearSelectionText(), ({ target }) => this.#clearSelection(target));
    }
  }

  override destroy(): void {
    this.setCustomTooltipManager(undefined);
    this.#rolloverHandler?.destroy();
    super.destroy();
  }

  /** Components that dim other items on hover hand a "categoryHighlight" record to the `RolloverHandler`. */
  protected ProcessRolloverEvent(_event: BaseEvent, _peer: Peer, _isOver: boolean): void {}

  protected CreateCategoryRolloverHandler(callback: (event: HighlightEvent) => void): CategoryRolloverHandler {
    return new CategoryRolloverHandler(callback);
  }

  protected GetClearSelectionText(): string {
    return this.getComponent()?.getOptions().translations?.labelClearSelection ?? '';
  }

  /** Opens the menu at a point of the page. False when there is nothing on it. */
  protected _processActionPopup(target: Displayable | undefined, { x, y }: Point): boolean {
    const menu = this.CustomTooltipManager;
    if (!menu || menu.getMenuItems().length === 0) {
      this.UpdateActionPopupHiddenFeedback(target);
      return false;
    }
    this.UpdateActionPopupShownFeedback(target);
    menu.startActionPopupAtPosition(x, y, target);
    return true;
  }

  protected UpdateActionPopupShownFeedback(_target: Displayable | undefined): void {}

  protected UpdateActionPopupHiddenFeedback(_target: Displayable | undefined): void {}

  protected UpdateActionTooltipLaunchedFeedback(_target: Displayable | undefined, _point: Point): void {}

  protected UpdateActionTooltipClosedFeedback(_target: Displayable | undefined): void {}

  readonly #onMenuStarted = (): void => {
    this.#isInActionPopup = true;
  };

  readonly #onMenuClosed = ({ target }: ItemMenuEvent): void => {
    const menu = this.CustomTooltipManager;
    this.isPopupJustClosed = true;
    this.#isInActionPopup = false;
    menu?.clearActionTooltip();
    this.UpdateActionTooltipClosedFeedback(target);
  };

  #clearSelection(target: Displayable | undefined): void {
    const peer = this.GetLogicalObject(target);
    if (this.getSelectionHandler(peer)?.processClick(undefined, false)) this.fireSelectionEvent(peer);
  }
}
