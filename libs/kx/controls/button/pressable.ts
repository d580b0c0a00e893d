import { makeFocusable } from '../../kernel/dom/makeFocusable.ts';

/** Lets the Enter key click an element that is no button, once it is released. Returns a function that ends it. */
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
  // The key may have gone down elsewhere, on what then gave the focus to this element.
  element.addEventListener('keyup', (event) => isEnter(event) && release() && element.click(), { signal });
  element.addEventListener('focusout', release, { signal });
  return () => {
    ended.abort();
    endHighlight();
  };
}
