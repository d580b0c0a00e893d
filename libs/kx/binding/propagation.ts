/*
 * Picks out the properties whose binding metadata provides or consumes values, checks them, and
 * remembers the result under the element's local name.
 */
import type { BindingMetadata, PropertiesMetadata } from '../elements/metadata.ts';

/** Properties of an element that provide their values to inner elements, or use values of enclosing ones. */
export type PropagationMetadata = ReadonlyMap<string, BindingMetadata>;

const cache = new Map<string, PropagationMetadata | undefined>();

export function getPropagationMetadataViaCache(
  localName: string,
  properties: PropertiesMetadata,
): PropagationMetadata | undefined {
  // Asks `has` because undefined is a valid cached result, meaning that nothing propagates. The
  // properties passed first for a name decide its result. Invalid metadata throws before anything
  // is stored, so the next call checks again.
  if (!cache.has(localName)) cache.set(localName, getPropagationMetadata(properties));
  return cache.get(localName);
}

function getPropagationMetadata(properties: PropertiesMetadata): PropagationMetadata | undefined {
  const propagatingProperties = new Map<string, BindingMetadata>();
  for (const [name, { binding, properties: inner }] of Object.entries(properties)) {
    if (!binding?.provide && !binding?.consume) continue;
    if (inner) throw new Error('Propagating complex properties is not supported!');
    if (binding.provide?.some((record) => !record.name)) {
      throw new Error('name attribute for the binding/provide metadata is required!');
    }
    if (binding.consume && !binding.consume.name) {
      throw new Error("'name' property on the binding/consume metadata is required!");
    }
    // A property that both provides and consumes gets one entry, holding its whole binding
    // metadata.
    propagatingProperties.set(name, binding);
  }
  return propagatingProperties.size > 0 ? propagatingProperties : undefined;
}
