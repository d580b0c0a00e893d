import type { Peer } from '../../component/contract.ts';
import type { Point } from '../../geom/point.ts';
import type { Displayable } from '../../scene/displayable.ts';
import type { EventManager } from '../eventManager.ts';
import type { ItemMenu, ItemMenuEvent } from '../itemMenu.ts';
import { SelectionHandler } from '../selectionHandler.ts';

/** Selects what fingers tap, and has the menu in which users can take back a selection of several items. */
export class TapSelection {
  #menu: ItemMenu | undefined;
  #isMenuOpen = false;
  /** From when the menu closes until the next finger comes down: that tap was for the menu. */
  #isMenuJustClosed = false;

  constructor(private readonly manager: EventManager) {}

  /** The menu of the drawing, where it has one. */
  get menu(): ItemMenu | undefined {
    return this.#menu;
  }

  get isMenuOpen(): boolean {
    return this.#isMenuOpen;
  }

  followMenu(menu: ItemMenu | undefined): void {
    this.#menu?.removeTooltipEventListener('actionTooltipStarted', this.#onMenuStarted);
    this.#menu?.removeTooltipEventListener('actionTooltipClosed', this.#onMenuClosed);
    this.#menu = menu;
    menu?.addTooltipEventListener('actionTooltipStarted', this.#onMenuStarted);
    menu?.addTooltipEventListener('actionTooltipClosed', this.#onMenuClosed);
  }

  /** Called when a finger comes down and no other was there. */
  begin(): void {
    this.#isMenuJustClosed = false;
  }

  /** Each tap adds an item to the selection, or takes it out. One beside the items clears it, after a question if there are several. */
  tap(peer: Peer | undefined, target: Displayable | undefined, at: Point): void {
    const { manager } = this;
    if (peer?.isSelectable?.()) {
      this.select(peer, manager.isTouchResponseTouchStart());
    } else if (this.#isMenuJustClosed) {
      this.#isMenuJustClosed = false;
    } else {
      const handler = manager.getSelectionHandler(peer);
      const areSeveral = handler?.getType() === SelectionHandler.TYPE_MULTIPLE && handler.getSelectedCount() > 1;
      if (areSeveral && manager.GetClearSelectionText()) manager.addClearAllActionItem();
      else manager.ProcessSelectionEventHelper(peer, false);
    }
    if (!this.#isMenuOpen) this.openMenu(target, at);
  }

  /** An item that has a menu stays selected, since the menu is for what is selected. */
  select(peer: Peer | undefined, keepsSelected: boolean): void {
    if (!peer?.isSelectable?.()) return;
    if (keepsSelected && peer.isSelected?.() && this.manager.getComponent()?.hasContextMenu?.()) return;
    this.manager.ProcessSelectionEventHelper(peer, true);
  }

  /** At a point of the page. Returns false when there is nothing on it. */
  openMenu(target: Displayable | undefined, { x, y }: Point): boolean {
    const menu = this.#menu;
    if (!menu || menu.getMenuItems().length === 0) {
      this.manager.UpdateActionPopupHiddenFeedback(target);
      return false;
    }
    this.manager.UpdateActionPopupShownFeedback(target);
    menu.startActionPopupAtPosition(x, y, target);
    return true;
  }

  /** Returns whether it was open. */
  closeMenu(): boolean {
    if (!this.#isMenuOpen) return false;
    this.#menu?.closeActionTooltip();
    return true;
  }

  readonly #onMenuStarted = (): void => {
    this.#isMenuOpen = true;
  };

  readonly #onMenuClosed = ({ target }: ItemMenuEvent): void => {
    this.#isMenuJustClosed = true;
    this.#isMenuOpen = false;
    this.#menu?.clearActionTooltip();
    this.manager.UpdateActionTooltipClosedFeedback(target);
  };
}
