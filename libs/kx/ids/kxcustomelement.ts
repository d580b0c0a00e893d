export { BaseCustomElementBridge } from '../elements/bridge.ts';
export { BridgedElement, createElementClass } from '../elements/bridgedElement.ts';
export type { PropertyChange } from '../elements/propertyChange.ts';
