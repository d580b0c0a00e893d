import { DataBindingProvider } from 'kxs/kxbinding';

/** Replaces the content of an element, and ends its bindings. Views that show the app's texts would stay in memory. */
export function replaceContent(host: Element, ...content: readonly Element[]): void {
  for (const child of host.children) DataBindingProvider.getInstance().__CleanNode(child);
  host.replaceChildren(...content);
}
