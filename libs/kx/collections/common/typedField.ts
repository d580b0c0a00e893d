import { findUsedControl } from '../../kernel/dom/isFormFieldTarget.ts';

/** Whether the middle of a field is within the visible part of its list. A popup may cover it. */
function isVisible(field: Element, list: Element): boolean {
  const { left, top, width, height } = field.getBoundingClientRect();
  return document.elementsFromPoint(left + width / 2, top + height / 2).some((element) => list.contains(element));
}

function findScrollerOf(element: Element): Element | null {
  const { parentElement: parent } = element;
  if (!parent || parent === document.body) return document.scrollingElement;
  const canScroll = parent.scrollHeight > parent.clientHeight && /auto|scroll/.test(getComputedStyle(parent).overflowY);
  return canScroll ? parent : findScrollerOf(parent);
}

/**
 * Call this before rows are added, moved or removed. If the user is using a field in one of them, the returned function
 * scrolls it back to its place, so that the user doesn't miss it or the popup beside it.
 */
export function holdTypedField(list: Element): () => void {
  const field = findUsedControl(list);
  if (!(field instanceof Element && isVisible(field, list))) return () => {};
  const { top } = field.getBoundingClientRect();
  return () => {
    if (field !== findUsedControl(list)) return;
    const distance = field.getBoundingClientRect().top - top;
    const scroller = findScrollerOf(field);
    if (scroller && Math.abs(distance) >= 1) scroller.scrollTop += distance;
    if (!isVisible(field, list)) field.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  };
}
