/** The name of an element, taken from the first of its labels that has text. `read` returns the text of an attribute. */
export function findDescriptiveText(document: Document, read: (attribute: string) => string): string {
  const textOf = (id: string) => (id && document.getElementById(id)?.textContent) || '';
  const text =
    read('aria-label') ||
    read('title') ||
    textOf(read('labelled-by')) ||
    read('label-hint') ||
    textOf(read('aria-labelledby'));
  return text.trim().replace(/\s+/g, ' ');
}
