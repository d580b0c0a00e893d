import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { isFormFieldTarget } from '../../kernel/dom/isFormFieldTarget.ts';
import { isLogicalAncestorOrSelf } from '../../kernel/dom/logicalTree.ts';
import { isForControl } from '../../kernel/dom/press.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { isFromDefaultSelector } from '../common/dataCollectionUtils.ts';
import {
  isArrowDownKeyEvent,
  isArrowLeftKeyEvent,
  isArrowRightKeyEvent,
  isArrowUpKeyEvent,
  isEnterKeyEvent,
  isF2KeyEvent,
  isLetterAKeyEvent,
  isSpaceBarKeyEvent,
  isTabKeyEvent,
} from '../common/keyPredicates.ts';
import type { CurrentItem } from '../listview/currentItem.ts';
import type { Expansion } from '../listview/expansion.ts';
import type { ListHost } from '../listview/listHost.ts';
import type { ListItem } from '../listview/listItems.ts';
import { findNearest } from '../listview/neighbours.ts';
import { findDisclosureIcon } from './treeItems.ts';
import type { TreeSelection } from './treeSelection.ts';

/** Handles taps, clicks and keys in a tree. */
export class TreeInput {
  constructor(
    private readonly host: ListHost,
    private readonly parts: {
      readonly current: CurrentItem;
      readonly selection: TreeSelection;
      readonly expansion: Expansion;
    },
  ) {}

  handleClick(event: MouseEvent): void {
    const { target } = event;
    if (event.button !== 0 || !(target instanceof Element) || isFromDefaultSelector(event)) return;
    const { current, selection } = this.parts;
    const item = this.host.items.at(target);
    if (!item?.content.contains(target)) {
      if (!this.#isOnRemovedRow(event)) selection.clear(event);
      return;
    }
    if (findDisclosureIcon(item)?.contains(target)) {
      this.#toggle(item, event);
      return;
    }
    selection.select(item, event);
    const { activeElement } = document;
    // A menu that has just opened from the item already has the focus.
    const isInControl =
      activeElement !== null &&
      activeElement !== item.focusElement &&
      isLogicalAncestorOrSelf(item.content, activeElement);
    if (!isInControl) current.leaveControls();
    if (isInControl) current.makeCurrent(item, event);
    else current.focus(item, event);
    // A press on a button of a field moves the focus to the field.
    if (isFormFieldTarget(target) || (isInControl && isFormFieldTarget(activeElement))) current.enterControls();
  }

  /** Whether the user has clicked a row that is fading out. It can't be the target of a click anymore. */
  #isOnRemovedRow({ clientX, clientY }: MouseEvent): boolean {
    return [...this.host.list.querySelectorAll('.kx-listview-item-remove')].some((row) => {
      const { left, right, top, bottom } = row.getBoundingClientRect();
      return clientX >= left && clientX < right && clientY >= top && clientY < bottom;
    });
  }

  /** Selects or deselects a row by its checkbox. */
  handleCheckbox(key: unknown, event: Event): void {
    const item = this.host.items.get(key);
    if (item) this.parts.current.makeCurrent(item, event);
    this.parts.selection.toggle(key, event);
  }

  handleKey(event: KeyboardEvent): boolean {
    const { current, selection } = this.parts;
    const { item } = current;
    const { key } = event;
    if (event.defaultPrevented || !item) return false;
    // After a click on a row's check box, arrow keys continue from that row.
    if (isFromDefaultSelector(event) && !isMetaKeyPressed(event) && this.#handleArrow(event, item)) return true;
    if (current.isActionable) return current.handleKeyInControls(event);
    if (isTabKeyEvent(key)) {
      current.leaveByTab(event.shiftKey);
      return false;
    }
    if (isFormFieldTarget(event.target) || isForControl(event, item.focusElement)) return false;
    const isAction = isEnterKeyEvent(key) || isSpaceBarKeyEvent(key);
    // The key must not change the row that has just taken the place of the user's one.
    if ((isAction || isF2KeyEvent(key)) && current.isUnexpected) return true;
    if (isF2KeyEvent(key)) {
      current.enterControls();
      return current.isActionable;
    }
    if (isAction) {
      selection.select(item, event);
      return true;
    }
    if (isMetaKeyPressed(event)) {
      if (!isLetterAKeyEvent(key) || !selection.isMultiple) return false;
      selection.selectAll(event);
      return true;
    }
    return this.#handleArrow(event, item);
  }

  #handleArrow(event: KeyboardEvent, item: ListItem): boolean {
    const { key } = event;
    const [isLeft, isRight] = [isArrowLeftKeyEvent(key), isArrowRightKeyEvent(key)];
    const isVertical = isArrowUpKeyEvent(key) || isArrowDownKeyEvent(key);
    if (!isVertical && !isLeft && !isRight) return false;
    const isForwards = isVertical ? isArrowDownKeyEvent(key) : isRight === (getReadingDirection() === 'ltr');
    const { expansion, selection, current } = this.parts;
    if (!isVertical && item.children && expansion.isExpanded(item) !== isForwards) {
      this.#toggle(item, event);
      return true;
    }
    const { next, previous } = findNearest(this.host.items.shown, item);
    const target = isForwards ? next : previous;
    if (!target) return false;
    const { keys } = selection;
    if (isVertical && event.shiftKey && keys.has(item.key)) {
      selection.select(keys.has(target.key) ? item : target, event);
    }
    if (current.focus(target, event)) target.content.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    return true;
  }

  /**
   * Makes a group the current item before it collapses. When a group expands, `handleOpening` does that, unless a
   * listener cancels the expansion.
   */
  #toggle(item: ListItem, event: Event): void {
    const { current, expansion, selection } = this.parts;
    selection.startNewRange();
    if (expansion.isExpanded(item)) current.focus(item, event);
    expansion.toggle(item, event);
  }
}
