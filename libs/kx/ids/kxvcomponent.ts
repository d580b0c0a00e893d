export { getUniqueId } from '../elements/uniqueId.ts';
export { customElement, registerCustomElement } from '../vdom/customElement.ts';
export type { TranslationBundleMap, VComponentMetadata } from '../vdom/definition.ts';
export { Root } from '../vdom/root.ts';
