/** Moves the focus through the choices of a sheet with the arrow keys. After the last choice comes the first. */
export function followArrowKeys(event: KeyboardEvent, choices: readonly HTMLElement[]): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step || choices.length === 0) return;
  event.preventDefault();
  const current = choices.findIndex((choice) => choice.contains(document.activeElement));
  choices.at(current < 0 && step < 0 ? -1 : (current + step) % choices.length)?.focus();
}
