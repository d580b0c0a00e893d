import { isTypingIn } from '../../kernel/dom/isFormFieldTarget.ts';

/** Whether the user can see the middle of a field that belongs to a list. */
function isVisible(field: Element, list: Element): boolean {
  const { left, top, width, height } = field.getBoundingClientRect();
  return list.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}

/**
 * Call this before rows are added, moved or removed. If the user is typing in one of them, the returned function scrolls
 * the field back into view.
 */
export function holdTypedField(list: Element): () => void {
  const { activeElement: field } = document;
  if (!field || !isTypingIn(list) || !isVisible(field, list)) return () => {};
  return () => {
    if (field === document.activeElement && !isVisible(field, list))
      field.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  };
}
