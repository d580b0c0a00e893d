import { DataBindingProvider } from 'kxs/kxbinding';

/** Replaces the content of an element. Ends the bindings of the old content, which would otherwise stay in memory. */
export function replaceContent(host: Element, ...content: readonly Element[]): void {
  for (const child of host.children) DataBindingProvider.getInstance().__CleanNode(child);
  host.replaceChildren(...content);
}
