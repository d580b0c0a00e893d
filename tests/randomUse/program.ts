/**
 * Runs in the page. Changes one element like a view model: sets a property, moves the element, removes it for a moment,
 * or redraws it. Leaves out elements inside other custom elements, which manage them. Returns a description of the
 * change.
 */
export async function changeElement([kind = 0, which = 0, name = 0, value = 0]: readonly number[]): Promise<string> {
  const isCustom = (element: Element) => element.localName.includes('-');
  const all = [...document.querySelectorAll<HTMLElement>('#stage *')].filter((element) => {
    if (!isCustom(element)) return false;
    for (let above = element.parentElement; above && above.id !== 'stage'; above = above.parentElement) {
      if (isCustom(above)) return false;
    }
    return true;
  });
  const element = all[Math.floor(which * all.length)];
  if (!element) return 'nothing';
  const title = `${element.localName}${element.id && `#${element.id}`}`;
  if (kind < 0.1) {
    const { parentElement: parent, nextSibling: next } = element;
    element.remove();
    await new Promise((resolve) => setTimeout(resolve, value < 0.5 ? 0 : 50));
    // The next sibling may have been removed in the meantime.
    parent?.insertBefore(element, next?.parentNode === parent ? next : null);
    return `removed ${title} and inserted it again`;
  }
  if (kind < 0.15) {
    element.parentElement?.append(element);
    return `moved ${title} to the end`;
  }
  if (kind < 0.2 && 'refresh' in element && typeof element.refresh === 'function') {
    element.refresh();
    return `refreshed ${title}`;
  }
  const properties = Object.entries(window.kx.CustomElementUtils.getElementProperties(element)).filter(
    ([, { readOnly, _eventListener, type, enumValues }]) =>
      !readOnly && !_eventListener && (enumValues || /boolean|number|string|null/.test(type ?? '')),
  );
  const [property, { type = '', enumValues = [] } = {}] = properties[Math.floor(name * properties.length)] ?? [];
  if (!property) return 'nothing';
  const possibleValues: readonly unknown[] =
    enumValues.length > 0
      ? enumValues
      : [
          ...(/\bboolean\b/.test(type) ? [true, false] : []),
          ...(/\bnumber\b/.test(type) ? [0, 1, 2, 10] : []),
          ...(/\bstring\b/.test(type) ? ['', 'a', 'Some text'] : []),
          ...(/\bnull\b/.test(type) ? [null] : []),
        ];
  const chosen = possibleValues[Math.floor(value * possibleValues.length)];
  const change = `set ${property} of ${title} to ${JSON.stringify(chosen)}`;
  try {
    Reflect.set(element, property, chosen);
    return change;
  } catch (error) {
    // An element may refuse a value, but only with an error of its own.
    if (error instanceof TypeError || error instanceof RangeError) reportError(error);
    return `${change}, which was refused`;
  }
}

/**
 * Runs in the page. Locks, disables or moves the field in which the user is typing, as a page does when other data
 * arrives. The field can be used again afterwards. Returns a description of the change.
 */
export async function interruptTyping(chance: number): Promise<string | undefined> {
  let element = document.activeElement?.closest('#stage .kx-text-field-container')?.parentElement;
  while (element && !(element.localName.includes('-') && 'disabled' in element)) element = element.parentElement;
  if (!element) return undefined;
  const kinds = ['disabled', 'readonly', 'moved'] as const;
  const kind = kinds[Math.floor(chance * kinds.length)] ?? 'moved';
  const wait = () => new Promise((resolve) => setTimeout(resolve, 50));
  if (kind === 'moved') {
    const { parentElement: parent, nextSibling: next } = element;
    element.remove();
    window.forgetFocus();
    await wait();
    parent?.insertBefore(element, next?.parentNode === parent ? next : null);
  } else if (kind in element) {
    Reflect.set(element, kind, true);
    await wait();
    Reflect.set(element, kind, false);
  }
  return `the field was ${kind}`;
}
