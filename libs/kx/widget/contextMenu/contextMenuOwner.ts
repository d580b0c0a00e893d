import { KX_POPUP } from '../../binding/vdomPatch.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { Logger } from '../../kernel/logger.ts';
import { type MenuGesture, startDetectContextMenuGesture } from '../gestures/contextMenuGesture.ts';
import { type BaseOptions, OptionOwner } from '../optionOwner.ts';
import { mergeLayers } from '../options/layers.ts';
import { getMenu, type Menu, menuPositions, openContextMenu } from './menu.ts';

interface PopupStandIn {
  readonly [KX_POPUP]?: Element;
}

/** Opens a menu of the page, or one of its own, when the user asks for the context menu on the widget. */
export abstract class ContextMenuOwner<Options extends BaseOptions> extends OptionOwner<Options> {
  /** The menu for which it began to listen. */
  #known: Element | null = null;
  #endDetection: (() => void) | undefined;

  /** The outermost element of what the widget shows. */
  abstract widget(): HTMLElement;

  protected abstract _IsEffectivelyDisabled(): boolean;

  /** Plain elements may name their menu in an attribute. */
  protected _initContextMenuOption(given: Partial<Options>): void {
    const id = this.element.getAttribute('contextmenu');
    if (this.host || !id || given.contextMenu) return;
    this.writeOption('contextMenu', document.getElementById(id), { _context: { internalSet: true } });
  }

  /** The menu of the page, also while it is open and so stands elsewhere. */
  protected _GetContextMenu(): Element | null {
    if (this.host) {
      let child: (Element & PopupStandIn) | null = this.host.element.firstElementChild;
      while (child && getSlotAssignment(child) !== 'contextMenu') child = child.nextElementSibling;
      return child?.[KX_POPUP] ?? child;
    }
    const menu = this.#findGivenMenu();
    if (menu instanceof Element) return menu;
    return typeof menu === 'string' ? document.querySelector(menu) : null;
  }

  /** A menu that the widget has where the page gives none. */
  protected _GetDefaultContextMenu(): Element | null {
    return null;
  }

  /** Begins to open the context menu when the user asks for it. */
  protected _SetupContextMenu(): void {
    if (this.#known) return;
    this.#known = this._GetContextMenu() ?? this._GetDefaultContextMenu();
    if (!this.#known) return;
    this.#endDetection = startDetectContextMenuGesture(this.widget(), (event, gesture) =>
      this.#handleGesture(event, gesture),
    );
  }

  protected _ReleaseContextMenu(): void {
    this.#known = null;
    this.#endDetection?.();
    this.#endDetection = undefined;
  }

  /** Opens the menu. Widgets with items choose the place, or leave it, by the item that is meant. */
  protected _NotifyContextMenuGesture(_menu: Menu, event: MouseEvent, gesture: MenuGesture): void {
    this._OpenContextMenu(event, gesture);
  }

  /** The options given stand above those that follow from the gesture, member by member unless `isShallow`. */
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
    const wanted = isShallow ? { ...defaults, ...openOptions } : Object(mergeLayers([defaults, openOptions]));
    openContextMenu(menu, event, { ...wanted, initialFocus: 'menu' }, submenuOpenOptions);
  }

  #findGivenMenu(): unknown {
    const menu = this.store.read('contextMenu');
    if (typeof menu !== 'function') return menu;
    try {
      return menu();
    } catch (error) {
      Logger.error('The context menu could not be found:', error);
      return null;
    }
  }

  #handleGesture(event: MouseEvent, gesture: MenuGesture): void {
    const menu = this.#findMenu();
    if (!menu || this._IsEffectivelyDisabled()) return;
    this._NotifyContextMenuGesture(getMenu(menu), event, gesture);
    if (menu.checkVisibility()) event.preventDefault();
  }

  /** The page may have given another menu since. One of the widget's own stays the same while it is open. */
  #findMenu(): Element | null {
    const open = this.#known?.checkVisibility() ? this.#known : null;
    return this._GetContextMenu() ?? open ?? this._GetDefaultContextMenu();
  }
}
