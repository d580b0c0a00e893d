/*
 * Makes `kx-module` usable in a page: loading this code extends the element's metadata with
 * listener properties, registers an element class together with a factory for its bridge, and then
 * registers the module binding.
 */
import { CompositeElement } from '../composite/compositeElement.ts';
import { createElementClass } from '../elements/bridgedElement.ts';
import { ElementState } from '../elements/elementState.ts';
import { addListenerProperties } from '../elements/listenerProperties.ts';
import { registerElement } from '../elements/registry.ts';
import { registerModuleBinding } from './binding.ts';
import { ModuleBridge } from './bridge.ts';
import { kxModule } from './properties.ts';
import './module.css';

const { tag, metadata } = kxModule;
const _metadata = addListenerProperties(metadata);
const registration = {
  descriptor: { metadata, _metadata },
  stateClass: ElementState,
  // Runs for each state, but all bridges share the same property metadata; an empty object stands
  // in if there is none.
  createBridge: (state: ElementState) => new ModuleBridge(state, _metadata.properties ?? {}),
  composite: true,
};

registerElement(tag, registration, createElementClass(_metadata, CompositeElement));
registerModuleBinding();
