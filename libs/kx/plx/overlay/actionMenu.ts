/*
 * Collects entries, shows them as buttons at a page position, and tells its listeners when the
 * menu opens or closes. An AbortController exists only while the menu is open: it ends the button
 * and document listeners, and its presence marks the menu as open. Entries must be added before
 * opening, since the buttons are built then, and they remain until cleared.
 */
import './actionMenu.css';
import { EventFactory } from '../input/eventFactory.ts';
import type { ItemMenu, ItemMenuEntry, ItemMenuEvent } from '../input/itemMenu.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { HtmlTooltipManager } from './htmlTooltipManager.ts';

type MenuListener = (event: ItemMenuEvent) => void;

/** Menu that a drawing opens above a finger, for example to confirm that a selection should be cleared. */
export class ActionMenu extends HtmlTooltipManager implements ItemMenu {
  readonly #listeners: Readonly<Record<ItemMenuEvent['type'], Set<MenuListener>>> = {
    actionTooltipStarted: new Set(),
    actionTooltipClosed: new Set(),
  };
  #entries: readonly ItemMenuEntry[] = [];
  #target: Displayable | undefined;
  #listenersWhileOpen: AbortController | undefined;

  constructor(context: Context, id = '_plxCustomTooltip') {
    super(context, id);
  }

  addMenuItem(entry: ItemMenuEntry): void {
    // Makes a new array, so a list that was handed out earlier doesn't change.
    this.#entries = [...this.#entries, entry];
  }

  getMenuItems(): readonly ItemMenuEntry[] {
    return this.#entries;
  }

  clearActionTooltip(): void {
    this.#entries = [];
  }

  startActionPopupAtPosition(pageX: number, pageY: number, target: Displayable | undefined): void {
    // Reopening drops the old listeners without a closing event, so two started events can follow
    // each other.
    this.#listenersWhileOpen?.abort();
    this.#listenersWhileOpen = new AbortController();
    const { signal } = this.#listenersWhileOpen;
    this.#target = target;
    const element = this.getTooltipElem();
    element.className = 'kx-plx-action-menu';
    element.replaceChildren(...this.#entries.map((entry) => this.#createButton(entry, signal)));
    this.PostElement(element, pageX, pageY, true, true);
    const closeOutside = ({ target: touched }: Event) => {
      // A press inside must leave the menu open, or the button would lose its listener before the
      // click arrives.
      if (!(touched instanceof Node && element.contains(touched))) this.closeActionTooltip();
    };
    // Must run after the event manager of the touched component, which then knows that the tap only closes the menu.
    for (const type of ['touchstart', 'mousedown']) document.addEventListener(type, closeOutside, { signal });
    this.#notify('actionTooltipStarted');
  }

  closeActionTooltip(): void {
    // Sends at most one closing event for each opening, however often this is called.
    if (!this.#listenersWhileOpen) return;
    this.hideTooltip();
    this.#notify('actionTooltipClosed');
    // Cleared only now, because the closing event still carries the target.
    this.#target = undefined;
  }

  /**
   * Hiding the menu directly also ends its listeners, but sends no closing event.
   */
  override hideTooltip(): void {
    this.#listenersWhileOpen?.abort();
    this.#listenersWhileOpen = undefined;
    super.hideTooltip();
  }

  addTooltipEventListener(type: ItemMenuEvent['type'], listener: MenuListener): void {
    this.#listeners[type].add(listener);
  }

  removeTooltipEventListener(type: ItemMenuEvent['type'], listener: MenuListener): void {
    this.#listeners[type].delete(listener);
  }

  /** Closes the menu before it calls the listener, which may open another one. */
  #createButton({ text, listener }: ItemMenuEntry, signal: AbortSignal): HTMLButtonElement {
    const button = document.createElement('button');
    button.type = 'button';
    button.textContent = text;
    const choose = () => {
      // Read before closing, which clears the field.
      const target = this.#target;
      this.closeActionTooltip();
      listener({ target });
    };
    button.addEventListener('click', choose, { signal });
    return button;
  }

  #notify(type: ItemMenuEvent['type']): void {
    const event = EventFactory.newActionTooltipEvent(type, this.#target);
    // Iterates over a copy, so that a listener added during the loop isn't called for this event.
    for (const listener of [...this.#listeners[type]]) listener(event);
  }
}
