import { makeFocusable } from '../../kernel/dom/makeFocusable.ts';

/**
 * Makes the Enter key click an element that isn't a button, when the key is released. Returns a function that removes
 * the behavior.
 */
export function setup(element: HTMLElement): () => void {
  const ended = new AbortController();
  const { signal } = ended;
  const endHighlight = makeFocusable({ element, applyHighlight: true });
  const release = () => {
    const wasPressed = element.classList.contains('kx-active');
    element.classList.remove('kx-active');
    return wasPressed;
  };
  const isEnter = ({ key, target }: KeyboardEvent) => key === 'Enter' && target === element;
  element.addEventListener('keydown', (event) => isEnter(event) && element.classList.add('kx-active'), { signal });
  // The key may have been pressed on another element, which then moved the focus here.
  element.addEventListener('keyup', (event) => isEnter(event) && release() && element.click(), { signal });
  element.addEventListener('focusout', release, { signal });
  return () => {
    ended.abort();
    endHighlight();
  };
}
