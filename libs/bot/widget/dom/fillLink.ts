/**
 * Fills an element with a text, and turns the part between "{0}" and "{/0}" into a link. Without these marks, the whole
 * text becomes the link.
 */
export function fillWithLink(element: HTMLElement, text: string, link: HTMLAnchorElement): void {
  const [, before = '', linkText = text, after = ''] = /^(.*?)\{0\}(.*)\{\/0\}(.*)$/s.exec(text) ?? [];
  link.textContent = linkText;
  element.replaceChildren(before, link, after);
}
