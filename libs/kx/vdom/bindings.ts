/**
 * What a component takes from elements around it and gives to those inside stands in its metadata. These decorators say
 * the same to tools that read its source.
 */
export const consumedBindings = (_bindings: object) => (): void => {};
export const providedBindings = (_bindings: object) => (): void => {};
