/*
 * Turns a composite's descriptor into a registered element. Resources are unwrapped and checked
 * first, then put into one definition that all elements of the tag share, while each element gets
 * its own bridge. Registration comes last, so a descriptor that fails a check leaves the tag
 * unregistered.
 */
import { createElementClass } from '../elements/bridgedElement.ts';
import { ElementState } from '../elements/elementState.ts';
import { addListenerProperties } from '../elements/listenerProperties.ts';
import type { ElementMetadata } from '../elements/metadata.ts';
import { registerElement } from '../elements/registry.ts';
import { Logger } from '../kernel/logger.ts';
import { CompositeBridge } from './compositeBridge.ts';
import { CompositeElement } from './compositeElement.ts';
import { CompositeDefinition, type CompositeView, type ParseFunction, type ViewModelClass } from './definition.ts';

/** A resource of a composite, passed directly or as `{ inline: resource }`. */
type Resource<T> = T | { readonly inline: T };

/** `key` is the resource's name in the composite's descriptor, for the error message. */
function readResource<T>(tag: string, key: string, resource: Resource<T>): T {
  // Comes before the `inline` check, so a record that has both members is rejected.
  if (isRecordWith(resource, 'promise')) {
    throw new Error(
      `Error while registering ${tag}. The resource type for descriptor key '${key}' is no longer supported. ` +
        'The resource should be passed directly as the value instead.',
    );
  }
  return isInline(resource) ? resource.inline : resource;
}

function isInline<T>(resource: Resource<T>): resource is { readonly inline: T } {
  return isRecordWith(resource, 'inline');
}

/**
 * Functions and strings fail the `typeof` test, so a view model class is used as it is, even if it
 * has a static member called `inline`.
 */
function isRecordWith(value: unknown, member: string): boolean {
  return typeof value === 'object' && value !== null && Object.hasOwn(value, member);
}

export interface CompositeDescriptor<Properties extends object = object> {
  readonly metadata?: Resource<ElementMetadata>;
  readonly view: Resource<CompositeView>;
  readonly viewModel?: Resource<ViewModelClass<Properties> | object>;
  readonly css?: Resource<string>;
  readonly parseFunction?: ParseFunction;
}

/**
 * Registers an element that consists of a view, a view model, and metadata that declares its public properties, methods
 * and events.
 */
export function register<Properties extends object>(tag: string, descriptor: CompositeDescriptor<Properties>): void {
  const metadata = descriptor.metadata && readResource(tag, 'metadata', descriptor.metadata);
  // A missing view skips the unwrapping, so that it reaches its own error below.
  const view = descriptor.view && readResource(tag, 'view', descriptor.view);
  const css = readResource(tag, 'css', descriptor.css ?? '');
  // Without a view model in the descriptor, all elements of the tag share this one empty object.
  const viewModel = readResource(tag, 'viewModel', descriptor.viewModel ?? {});
  if (!metadata) Logger.warn(`Composite registered'${tag.toLowerCase()}' without Metadata.`);
  if (!view) throw new Error(`Cannot register composite '${tag.toLowerCase()}' without a View.`);

  const _metadata = addListenerProperties(metadata ?? {});
  // Read from the extended metadata rather than the descriptor's, so the definition also covers
  // properties that `addListenerProperties` contributes.
  const properties = _metadata.properties ?? {};
  const { parseFunction } = descriptor;
  const definition = new CompositeDefinition({ view, viewModel, css, parseFunction, properties });
  const registration = {
    descriptor: { metadata: metadata ?? {}, _metadata },
    stateClass: ElementState,
    createBridge: (state: ElementState) => new CompositeBridge(state, definition),
    composite: true,
  };
  registerElement(tag, registration, createElementClass(_metadata, CompositeElement));
}
