import { equals } from '../keyUtils.ts';
import { findRedrawn, pathTo } from './pathInItem.ts';

/** Browsers don't let pages choose files, and check boxes act at once. */
const nativeFields = 'input:not([type="checkbox"], [type="radio"], [type="file"]), select, textarea';

type Field = Element & { value: unknown };

/** Values that fields had before the user came to them. */
const originalValues = new WeakMap<Element, unknown>();

/** Returns the custom element that a native field belongs to, or else the native field. */
function findField(target: EventTarget | null): Field | undefined {
  if (!(target instanceof Element && target.matches(nativeFields))) return undefined;
  for (let element: Element | null = target; element; element = element.parentElement)
    if (element.localName.includes('-') && 'value' in element) return element as Field;
  return target as Field;
}

// This listener is never removed. It must exist before the user comes to a field.
if (typeof window !== 'undefined') {
  const handleFocus = ({ target }: Event) => {
    const field = findField(target);
    if (field && !originalValues.has(field)) originalValues.set(field, field.value);
  };
  window.addEventListener('focusin', handleFocus, true);
}

/**
 * Call this before an item is drawn again. The returned function puts texts that the user has typed into the fields in
 * the same positions, unless their data has changed. It returns whether there were any.
 */
export function holdTypedTexts(item: Element): (next: Element) => boolean {
  const typed = [...item.querySelectorAll('*')].flatMap((element) => {
    if (!originalValues.has(element)) return [];
    const field = element as Field;
    const original = originalValues.get(field);
    return equals(field.value, original) ? [] : [{ field, original, value: field.value, path: pathTo(item, field) }];
  });
  return (next) => {
    const restored = typed.filter(({ field, original, value, path }) => {
      const redrawn = findRedrawn(next, field, path) as Field | undefined;
      if (!redrawn || redrawn === field || !equals(redrawn.value, original)) return false;
      originalValues.set(redrawn, original);
      // Custom elements may have a value that can only be read.
      return Reflect.set(redrawn, 'value', value);
    });
    return restored.length > 0;
  };
}
