/** Returns the text of an element for screen readers. Excludes icons, which consist of letters. */
export function spokenTextOf(element: Element | undefined): string {
  if (!element) return '';
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  const read: string[] = [];
  while (texts.nextNode()) {
    const { parentElement, textContent } = texts.currentNode;
    if (!parentElement?.closest('.vkm-icon, [aria-hidden="true"]')) read.push(textContent ?? '');
  }
  return read.join('').trim();
}
