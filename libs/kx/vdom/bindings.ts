/**
 * A component's metadata defines which values it takes from outer elements and provides to inner ones. These decorators
 * repeat this for tools that read the component's source.
 */
export const consumedBindings = (_bindings: object) => (): void => {};
export const providedBindings = (_bindings: object) => (): void => {};
