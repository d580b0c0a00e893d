import { findLabel } from './navLink.ts';

/** Shows the whole text of a label that is cut while the mouse is on it, unless the page has a tooltip there. */
export function showCutLabels(list: HTMLElement, signal: AbortSignal): void {
  let titled: Element | undefined;
  const hide = () => {
    titled?.removeAttribute('title');
    titled = undefined;
  };
  const show = ({ target }: Event) => {
    const link = target instanceof Element ? target.closest('.kx-navigationlist-item-content') : null;
    if (link === titled) return;
    hide();
    const label = link && findLabel(link);
    if (!link || !label || link.hasAttribute('title') || label.scrollWidth <= label.clientWidth) return;
    link.setAttribute('title', label.textContent.trim());
    titled = link;
  };
  list.addEventListener('mouseover', show, { signal });
  list.addEventListener('mouseleave', hide, { signal });
  signal.addEventListener('abort', hide);
}
