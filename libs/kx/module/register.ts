import { CompositeElement } from '../composite/compositeElement.ts';
import { createElementClass } from '../elements/bridgedElement.ts';
import { ElementState } from '../elements/elementState.ts';
import { addListenerProperties } from '../elements/listenerProperties.ts';
import type { ElementMetadata } from '../elements/metadata.ts';
import { registerElement } from '../elements/registry.ts';
import { ModuleBridge } from './bridge.ts';
import './module.css';

const metadata: ElementMetadata = {
  properties: { config: {}, animation: {} },
  events: { kxViewConnected: {}, kxViewDisconnected: {}, kxTransitionStart: {}, kxTransitionEnd: {} },
};
const _metadata = addListenerProperties(metadata);
const registration = {
  descriptor: { metadata, _metadata },
  stateClass: ElementState,
  createBridge: (state: ElementState) => new ModuleBridge(state, _metadata.properties ?? {}),
  composite: true,
};

registerElement('kx-module', registration, createElementClass(_metadata, CompositeElement));
