import '../widget/bridge/namespace.ts';

export { BaseCustomElementBridge } from '../elements/bridge.ts';
export { BridgedElement, createElementClass } from '../elements/bridgedElement.ts';
export type { PropertyChange } from '../elements/propertyChange.ts';
export * as CustomElementBridge from '../widget/bridge/customElementBridge.ts';
export {
  type DefinitionContext,
  DefinitionElementBridge,
  type DefinitionInstance,
} from '../widget/bridge/definitionBridge.ts';
export type { DefinitionElementMetadata, WidgetElementMetadata } from '../widget/bridge/metadata.ts';
