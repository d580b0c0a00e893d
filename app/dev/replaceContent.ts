import { DataBindingProvider } from 'kxs/kxbinding';

/** Replaces the content of an element. Ends the bindings of the old content, which would otherwise stay in memory. */
export function replaceContent(host: Element, ...content: readonly Element[]): void {
  for (const child of host.children) DataBindingProvider.getInstance().__CleanNode(child);
  host.replaceChildren(...content);
}

/**
 * Runs a change that replaces controls in `host`. The control at the same position gets the focus of a replaced one. If
 * something else was replaced that had the focus, the first control gets it.
 */
export function keepFocus(host: HTMLElement, change: () => void): void {
  const findControls = () => [...host.querySelectorAll<HTMLElement>('button, summary, input')];
  const hadFocus = host.contains(document.activeElement);
  const position = Math.max(
    0,
    findControls().findIndex((control) => control === document.activeElement),
  );
  change();
  if (!hadFocus || host.contains(document.activeElement)) return;
  const controls = findControls();
  host.tabIndex = -1;
  (controls[position] ?? controls.at(-1) ?? host).focus();
}
