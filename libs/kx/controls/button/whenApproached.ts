const waiting = new WeakMap<Element, () => void>();

function approach({ target }: Event): void {
  for (let element = target instanceof Element ? target : null; element; element = element.parentElement) {
    const callback = waiting.get(element);
    waiting.delete(element);
    callback?.();
  }
}

// For as long as the page lives: both come before whatever else a pointer or the focus does to an element.
for (const type of ['pointerover', 'focus']) {
  document.addEventListener(type, approach, { capture: true, passive: true });
}

/**
 * Calls back when a pointer or the focus comes to an element for the first time. Lists have hundreds of buttons, few of
 * which anybody touches, and listeners for all of them take longer than the buttons.
 */
export function whenApproached(element: Element, callback: () => void): void {
  waiting.set(element, callback);
}
