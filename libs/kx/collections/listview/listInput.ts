import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { isFormFieldTarget } from '../../kernel/dom/isFormFieldTarget.ts';
import { isLogicalAncestorOrSelf } from '../../kernel/dom/logicalTree.ts';
import { isForControl } from '../../kernel/dom/press.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import {
  isArrowDownKeyEvent,
  isArrowUpKeyEvent,
  isEnterKeyEvent,
  isEventClickthroughDisabled,
  isF2KeyEvent,
  isFromDefaultSelector,
  isSpaceBarKeyEvent,
  isTabKeyEvent,
  isTapOnControl,
} from '../common/dataCollectionUtils.ts';
import { countColumns, moveByKey } from '../movement.ts';
import type { CurrentItem } from './currentItem.ts';
import type { Expansion } from './expansion.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';
import type { ListSelection } from './listSelection.ts';
import type { SkippedItems } from './skippedItems.ts';

interface Target {
  readonly item: ListItem;
  /** Number of cards that the move skips. */
  readonly skipped: number;
}

/** Handles taps, clicks and keys in a list. */
export class ListInput {
  constructor(
    private readonly host: ListHost,
    private readonly parts: {
      readonly current: CurrentItem;
      readonly selection: ListSelection;
      readonly expansion: Expansion;
      readonly skippedItems: SkippedItems;
      readonly reveal: (item: ListItem) => void;
      readonly isReady: () => boolean;
    },
  ) {}

  handleClick(event: MouseEvent): void {
    const { target } = event;
    const item = this.host.items.rowAt(target);
    if (!item || event.button !== 0 || !(target instanceof Element)) return;
    const { current, expansion } = this.parts;
    if (item.children && target.closest('.kx-clickable-icon-nocontext')) {
      expansion.toggle(item, event);
      event.preventDefault();
      return;
    }
    if (isEventClickthroughDisabled(event, this.host.list)) return;
    if (!item.isFocusable) {
      expansion.toggle(item, event);
      return;
    }
    const { activeElement } = document;
    // A menu that has just opened from the item already has the focus.
    const isInControl =
      activeElement !== null &&
      activeElement !== item.focusElement &&
      isLogicalAncestorOrSelf(item.content, activeElement);
    if (!isInControl) current.leaveControls();
    const isCurrent = isInControl ? current.makeCurrent(item, event) : current.focus(item, event);
    if (isCurrent) this.#selectByClick(item, event);
    // A press on a button of a field moves the focus to the field.
    if (isFormFieldTarget(target) || (isInControl && isFormFieldTarget(activeElement))) current.enterControls();
    this.#fireItemAction(item, event);
  }

  /** Handles a click on an item that has just left the visible rows. Selects the item, but doesn't scroll to it. */
  clickHidden(item: ListItem, event: PointerEvent): void {
    if (!item.isFocusable) return;
    this.#selectByClick(item, event);
    this.#fireItemAction(item, event);
  }

  /** Touch screens have no modifier keys, so a tap adds to the selection without one. */
  #selectByClick(item: ListItem, event: MouseEvent): void {
    const { selection } = this.parts;
    const isTouch = event instanceof PointerEvent && event.pointerType === 'touch';
    const isMultiple = this.host.read('selectionMode') === 'multiple';
    // A row's check box selects the row by itself.
    if (isFromDefaultSelector(event) || (isMultiple && isTapOnControl(event, item.focusElement))) return;
    if (isMultiple && event.shiftKey) selection.extendTo(item, event);
    else if (isMultiple && (isTouch || isMetaKeyPressed(event))) selection.toggle(item, true, event);
    else selection.selectOnly(item, event);
  }

  #fireItemAction({ key, data, metadata, element }: ListItem, event: Event): void {
    this.host.emit('itemAction', event, { context: { key, data, metadata }, item: element });
  }

  handleKey(event: KeyboardEvent): boolean {
    const { current } = this.parts;
    const { item } = current;
    if (event.defaultPrevented) return false;
    // After a click next to the items, only the list itself has the focus.
    if (!item) return (isArrowUpKeyEvent(event.key) || isArrowDownKeyEvent(event.key)) && current.focusFirst();
    // After a click on a row's check box, arrow keys continue from that row.
    if (isFromDefaultSelector(event) && !isMetaKeyPressed(event) && this.#handleArrow(event, item)) return true;
    return current.isActionable ? current.handleKeyInControls(event) : this.#handleKeyOnItem(event, item);
  }

  #handleKeyOnItem(event: KeyboardEvent, item: ListItem): boolean {
    const { key, target } = event;
    const { current, selection, expansion } = this.parts;
    // The key must not change the row that has just taken the place of the user's one.
    const { isUnexpected } = current;
    if (isF2KeyEvent(key)) {
      if (isUnexpected) return true;
      current.enterControls();
      return current.isActionable;
    }
    if (isTabKeyEvent(key)) {
      current.leaveByTab(event.shiftKey);
      return false;
    }
    if (isForControl(event, item.focusElement)) return false;
    if (isUnexpected && (isSpaceBarKeyEvent(key) || isEnterKeyEvent(key))) return true;
    if (isSpaceBarKeyEvent(key))
      return selection.isEnabled && !isFormFieldTarget(target) && this.#selectBySpace(event, item);
    if (isEnterKeyEvent(key)) {
      if (selection.isEnabled && !selection.keys.has(item.key)) selection.selectOnly(item, event);
      const { activeElement } = document;
      this.#fireItemAction(item, event);
      // If the action has moved the focus, the browser must not handle the key there. It would submit a form, for
      // example.
      return document.activeElement !== activeElement;
    }
    if (isMetaKeyPressed(event)) return false;
    return (
      expansion.handleKey(this.host.getPresentation().toListKey(key), item, event) || this.#handleArrow(event, item)
    );
  }

  #selectBySpace(event: KeyboardEvent, item: ListItem): boolean {
    const { selection } = this.parts;
    const isMultiple = this.host.read('selectionMode') === 'multiple';
    const isMeta = isMetaKeyPressed(event);
    if (isMultiple && event.shiftKey && !isMeta && selection.startKey !== undefined) selection.extendTo(item, event);
    else selection.toggle(item, isMultiple && isMeta && !event.shiftKey, event);
    return true;
  }

  #handleArrow(event: KeyboardEvent, item: ListItem): boolean {
    const target = this.#findTarget(this.host.getPresentation().toListKey(event.key), item);
    if (!target) return false;
    // The item to move to may be among the rows that are being fetched.
    if (!this.parts.isReady()) return true;
    const { item: next, skipped } = target;
    if (!next.isFocusable) return true;
    const isRange = event.shiftKey && this.host.read('selectionMode') === 'multiple';
    if (!isRange) this.parts.skippedItems.label(next, skipped);
    if (!this.parts.current.focus(next, event)) return true;
    if (isRange) this.parts.selection.extendTo(next, event);
    this.parts.reveal(next);
    return true;
  }

  #findTarget(key: string, from: ListItem): Target | undefined {
    const { items } = this.host;
    const { shown } = items;
    const isCard = this.host.read('display') === 'card' && !from.children;
    const siblings = isCard ? items.siblingsOf(from) : shown;
    const columns = isCard ? countColumns(siblings.map(({ element }) => element.offsetTop)) : undefined;
    const layout = { count: siblings.length, columns, direction: getReadingDirection() };
    const move = moveByKey(key, siblings.indexOf(from), layout);
    if (!move) return undefined;
    const { to, skipped } = move;
    const last = siblings.at(-1);
    const outside = to === 'before' ? from.parent : last && shown[shown.indexOf(last) + 1];
    const item = typeof to === 'number' ? siblings[to] : isCard && from.parent ? outside : undefined;
    return item && { item, skipped };
  }
}
