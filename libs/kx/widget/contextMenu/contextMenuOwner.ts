import { KX_POPUP } from '../../binding/vdomPatch.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { Logger } from '../../kernel/logger.ts';
import { type MenuGesture, startDetectContextMenuGesture } from '../gestures/contextMenuGesture.ts';
import { type BaseOptions, OptionOwner } from '../optionOwner.ts';
import { mergeLayers } from '../options/layers.ts';
import { getMenu, type Menu, menuPositions, openContextMenu } from './menu.ts';

/** Element that stays in the page while a popup is open in another layer. */
interface PopupPlaceholder {
  readonly [KX_POPUP]?: Element;
}

/**
 * Opens a menu when the user requests the context menu of a widget. The menu comes from the page or from the widget
 * itself.
 */
export abstract class ContextMenuOwner<Options extends BaseOptions> extends OptionOwner<Options> {
  /** The menu that was found when gesture detection started. */
  #menu: Element | null = null;
  #endDetection: (() => void) | undefined;

  /** Returns the outermost element of the widget. */
  abstract widget(): HTMLElement;

  protected abstract _IsEffectivelyDisabled(): boolean;

  /** Plain elements can specify the id of their menu in an attribute. */
  protected _initContextMenuOption(given: Partial<Options>): void {
    const id = this.element.getAttribute('contextmenu');
    if (this.host || !id || given.contextMenu) return;
    this.writeOption('contextMenu', document.getElementById(id), { _context: { internalSet: true } });
  }

  /** Returns the page's menu for this widget. Also finds it while it is open, and therefore in a separate layer. */
  protected _GetContextMenu(): Element | null {
    if (this.host) {
      let child: (Element & PopupPlaceholder) | null = this.host.element.firstElementChild;
      while (child && getSlotAssignment(child) !== 'contextMenu') child = child.nextElementSibling;
      return child?.[KX_POPUP] ?? child;
    }
    const menu = this.#findGivenMenu();
    if (menu instanceof Element) return menu;
    return typeof menu === 'string' ? document.querySelector(menu) : null;
  }

  /** Returns the widget's own menu, which is used if the page specifies none. */
  protected _GetDefaultContextMenu(): Element | null {
    return null;
  }

  /** Starts to detect gestures that open the context menu. */
  protected _SetupContextMenu(): void {
    if (this.#menu) return;
    this.#menu = this._GetContextMenu() ?? this._GetDefaultContextMenu();
    if (!this.#menu) return;
    this.#endDetection = startDetectContextMenuGesture(this.widget(), (event, gesture) =>
      this.#handleGesture(event, gesture),
    );
  }

  protected _ReleaseContextMenu(): void {
    this.#menu = null;
    this.#endDetection?.();
    this.#endDetection = undefined;
  }

  /** Whether keys may still be meant for an item that was just removed. */
  protected get _IsCurrentItemUnexpected(): boolean {
    return false;
  }

  /** Opens the menu. Widgets with items override this to position the menu at an item, or not to open it. */
  protected _NotifyContextMenuGesture(_menu: Menu, event: MouseEvent, gesture: MenuGesture): void {
    this._OpenContextMenu(event, gesture);
  }

  /**
   * Opens the menu with these options, merged into the defaults for the gesture. With `isShallow`, nested records
   * replace those of the defaults.
   */
  protected _OpenContextMenu(
    event: MouseEvent,
    gesture: MenuGesture,
    openOptions: object = {},
    submenuOpenOptions?: object,
    isShallow = false,
  ): void {
    const menu = this.#findMenu();
    if (!menu) return;
    const position = { ...menuPositions[gesture], of: gesture === 'keyboard' ? 'launcher' : event };
    const defaults = { launcher: this.element, position };
    const menuOptions = isShallow ? { ...defaults, ...openOptions } : Object(mergeLayers([defaults, openOptions]));
    openContextMenu(menu, event, { ...menuOptions, initialFocus: 'menu' }, submenuOpenOptions);
  }

  #findGivenMenu(): unknown {
    const menu = this.store.read('contextMenu');
    if (typeof menu !== 'function') return menu;
    try {
      return menu();
    } catch (error) {
      Logger.error('Failed to find the context menu:', error);
      return null;
    }
  }

  #handleGesture(event: MouseEvent, gesture: MenuGesture): void {
    const menu = this.#findMenu();
    if (!menu || this._IsEffectivelyDisabled()) return;
    const isForRemovedItem = gesture === 'keyboard' && this._IsCurrentItemUnexpected;
    if (!isForRemovedItem) this._NotifyContextMenuGesture(getMenu(menu), event, gesture);
    if (isForRemovedItem || menu.checkVisibility()) event.preventDefault();
  }

  /**
   * Finds the menu again, because the page may have changed it. While the widget's own menu is open, it stays the same.
   */
  #findMenu(): Element | null {
    const openMenu = this.#menu?.checkVisibility() ? this.#menu : null;
    return this._GetContextMenu() ?? openMenu ?? this._GetDefaultContextMenu();
  }
}
