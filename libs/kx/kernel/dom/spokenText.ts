/** Returns the text of an element for screen readers. Excludes icons, which consist of letters. */
export function spokenTextOf(element: Element | undefined): string {
  if (!element) return '';
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  const spokenTexts: string[] = [];
  while (walker.nextNode()) {
    const { parentElement, textContent } = walker.currentNode;
    if (!parentElement?.closest('.vkm-icon, [aria-hidden="true"]')) spokenTexts.push(textContent ?? '');
  }
  return spokenTexts.join('').trim();
}
