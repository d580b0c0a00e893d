export * as AttributeUtils from '../elements/attributeUtils.ts';
export { CHILD_BINDING_PROVIDER } from '../elements/bindingProviderType.ts';
export * as CustomElementUtils from '../elements/customElementUtils.ts';
export { KestrixElementError } from '../elements/elementError.ts';
export { VCOMP_INSTANCE } from '../elements/elementProperty.ts';
export { ElementState } from '../elements/elementState.ts';
export * as ElementUtils from '../elements/elementUtils.ts';
