type Band = Pick<HTMLElement, 'offsetTop' | 'offsetHeight'>;

/** Whether an element lies, at least partly, where its scrolling container shows it. */
export function isElemVisible(container: Pick<HTMLElement, 'scrollTop' | 'offsetHeight'>, element: Band): boolean {
  const top = element.offsetTop;
  return top < container.scrollTop + container.offsetHeight && top + element.offsetHeight > container.scrollTop;
}
