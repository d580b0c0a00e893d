import type { Peer } from '../../component/contract.ts';
import type { Point } from '../../geom/point.ts';
import type { Displayable } from '../../scene/displayable.ts';
import type { EventManager } from '../eventManager.ts';
import type { ItemMenu, ItemMenuEvent } from '../itemMenu.ts';
import { SelectionHandler } from '../selectionHandler.ts';

/** Selects tapped items, and manages the menu with which users can clear a selection of several items. */
export class TapSelection {
  #menu: ItemMenu | undefined;
  #isMenuOpen = false;
  /** True after the menu was closed, until the next touch. The tap that closes the menu does nothing else. */
  #isMenuJustClosed = false;

  constructor(private readonly manager: EventManager) {}

  /** Menu of the drawing, if it has one. */
  get menu(): ItemMenu | undefined {
    return this.#menu;
  }

  get isMenuOpen(): boolean {
    return this.#isMenuOpen;
  }

  setMenu(menu: ItemMenu | undefined): void {
    this.#menu?.removeTooltipEventListener('actionTooltipStarted', this.#onMenuStarted);
    this.#menu?.removeTooltipEventListener('actionTooltipClosed', this.#onMenuClosed);
    this.#menu = menu;
    menu?.addTooltipEventListener('actionTooltipStarted', this.#onMenuStarted);
    menu?.addTooltipEventListener('actionTooltipClosed', this.#onMenuClosed);
  }

  /** Called when a finger touches the component and no other finger is down. */
  handleFirstTouch(): void {
    this.#isMenuJustClosed = false;
  }

  /**
   * Adds a tapped item to the selection, or removes it. A tap beside the items clears the selection. If several items
   * are selected, such a tap shows the menu instead, so that the user can confirm.
   */
  tap(peer: Peer | undefined, target: Displayable | undefined, at: Point): void {
    const { manager } = this;
    if (peer?.isSelectable?.()) {
      this.select(peer, manager.isTouchResponseTouchStart());
    } else if (this.#isMenuJustClosed) {
      this.#isMenuJustClosed = false;
    } else {
      const handler = manager.getSelectionHandler(peer);
      const hasSeveralSelected =
        handler?.getType() === SelectionHandler.TYPE_MULTIPLE && handler.getSelectedCount() > 1;
      if (hasSeveralSelected && manager.GetClearSelectionText()) manager.addClearAllActionItem();
      else manager.ProcessSelectionEventHelper(peer, false);
    }
    if (!this.#isMenuOpen) this.openMenu(target, at);
  }

  /**
   * With `keepsSelected`, a selected item that has a context menu stays selected, because the menu applies to the
   * selection.
   */
  select(peer: Peer | undefined, keepsSelected: boolean): void {
    if (!peer?.isSelectable?.()) return;
    if (keepsSelected && peer.isSelected?.() && this.manager.getComponent()?.hasContextMenu?.()) return;
    this.manager.ProcessSelectionEventHelper(peer, true);
  }

  /** Opens the menu at a position on the page. Returns false if the menu is empty. */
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

  /** Returns whether the menu was open. */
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
