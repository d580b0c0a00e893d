/**
 * Puts a text into an element with a link in the place of what stands between "{0}" and "{/0}", or of the whole text when
 * nothing is marked.
 */
export function fillWithLink(element: HTMLElement, text: string, link: HTMLAnchorElement): void {
  const [, before = '', linked = text, after = ''] = /^(.*?)\{0\}(.*)\{\/0\}(.*)$/s.exec(text) ?? [];
  link.textContent = linked;
  element.replaceChildren(before, link, after);
}
