import { getActionableElementsInNode } from '../kernel/dom/keyboardFocus.ts';
import type { Id } from '../plx/component/contract.ts';
import type { EventManager } from '../plx/input/eventManager.ts';
import { InnerControls } from '../plx/input/keyboard/innerControls.ts';
import type { Context } from '../plx/scene/context.ts';
import { DiagramItem } from './items/diagramItem.ts';
import { DiagramLink } from './items/diagramLink.ts';
import type { DiagramPicture } from './items/picture.ts';

interface StoredFocus {
  readonly id: Id;
  readonly isLink: boolean;
  readonly hasFocusRing: boolean;
  /** Id of the focused control inside the item. Undefined if the item itself had the focus. */
  readonly controlId: string | undefined;
}

const describe = (item: DiagramItem) => ({ id: item.getId(), isLink: item instanceof DiagramLink });

const findSameItem = (
  { id, isLink }: Pick<StoredFocus, 'id' | 'isLink'>,
  { nodes, links }: DiagramPicture,
): DiagramItem | undefined => (isLink ? links.get(id) : nodes.get(id));

/** Restores the keyboard focus after a redraw, to the same item and the same control inside it. */
export class FocusKeeper {
  readonly controls: InnerControls;
  readonly #context: Context;
  readonly #manager: EventManager;
  #enteredItem: DiagramItem | undefined;
  #storedFocus: StoredFocus | undefined;

  constructor(context: Context, manager: EventManager) {
    this.#context = context;
    this.#manager = manager;
    this.controls = new InnerControls(context.getStage().getElem(), () => this.#setEnteredItem(undefined));
  }

  /** Moves the focus to the controls that the application has drawn in an item. Returns false if there are none. */
  enter(item: DiagramItem): boolean {
    if (!this.controls.enter(item.getElem())) return false;
    this.#setEnteredItem(item);
    return true;
  }

  /** Moves the focus back to the item itself. */
  leave(): void {
    const item = this.#enteredItem;
    this.controls.leave();
    this.#context.getContainer().focus();
    item?.showKeyboardFocusEffect();
  }

  /** Call this while the old picture still exists. */
  remember(): void {
    const focus = this.#manager.getFocus();
    const focused = document.activeElement;
    const isControlFocused = !!focused && !!this.#enteredItem?.getElem().contains(focused);
    this.#storedFocus =
      focus instanceof DiagramItem
        ? {
            ...describe(focus),
            hasFocusRing: focus.isShowingKeyboardFocusEffect(),
            controlId: isControlFocused ? (focused.closest('[id]')?.id ?? '') : undefined,
          }
        : undefined;
  }

  /**
   * Moves the focus to the same item and control in the new picture. If the item is gone, focuses the first one in
   * reading order instead, and shows the focus ring only if it was visible before.
   */
  restore(picture: DiagramPicture): void {
    const storedFocus = this.#storedFocus;
    this.#storedFocus = undefined;
    const current = this.#manager.getFocus();
    const isStillThere = current instanceof DiagramItem && findSameItem(describe(current), picture) === current;
    if (isStillThere) return;
    const hasFocusRing = storedFocus?.hasFocusRing ?? current?.isShowingKeyboardFocusEffect?.() === true;
    const item = storedFocus && findSameItem(storedFocus, picture);
    const first = this.#manager.getKeyboardHandler()?.getDefaultNavigable(picture.roots);
    this.#manager.setFocus(item ?? first);
    if (item && storedFocus.controlId !== undefined) this.#restoreFocus(item, storedFocus.controlId);
    else if (this.#context.getContainer().contains(document.activeElement)) this.#manager.showFocus(hasFocusRing);
  }

  destroy(): void {
    this.controls.leave();
  }

  #restoreFocus(item: DiagramItem, controlId: string): void {
    const control = getActionableElementsInNode(item.getElem()).find(({ id }) => id !== '' && id === controlId);
    if (!control || !this.enter(item)) {
      this.controls.leave();
      this.#context.getContainer().focus();
      item.showKeyboardFocusEffect();
    } else if (control instanceof HTMLElement || control instanceof SVGElement) control.focus();
  }

  #setEnteredItem(item: DiagramItem | undefined): void {
    this.#enteredItem?.setActiveInnerElements(false);
    this.#enteredItem = item;
    item?.setActiveInnerElements(true);
  }
}
