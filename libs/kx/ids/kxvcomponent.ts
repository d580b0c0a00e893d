export { getUniqueId } from '../elements/uniqueId.ts';
export { customElement, registerCustomElement } from '../vdom/customElement.ts';
export { defineComponent, type PropsIn, type PropsOf } from '../vdom/defineComponent.ts';
export type { TranslationBundleMap, VComponentMetadata } from '../vdom/definition.ts';
export { Root } from '../vdom/root.ts';
