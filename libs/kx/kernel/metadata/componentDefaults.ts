import { deepFreeze } from './deepFreeze.ts';
import { type DefaultsMetadata, getDefaultValues } from './defaultValues.ts';

type Defaults = Record<string, unknown>;

/** A class of components, which may know defaults that only the running application tells. */
export interface ComponentClass {
  readonly prototype: object;
  getDynamicDefaults?(): Readonly<Defaults> | undefined;
}

export interface ComponentMetadata {
  readonly properties?: DefaultsMetadata;
  /** `_DEFAULTS` is a class whose instances carry the defaults, in place of those that the properties declare. */
  readonly extension?: { readonly _DEFAULTS?: new () => object };
}

const staticDefaults = new WeakMap<ComponentClass, Defaults | undefined>();
const allDefaults = new WeakMap<ComponentClass, Defaults>();

function findStaticDefaults(metadata: ComponentMetadata | undefined, freeze: boolean): Defaults | undefined {
  if (!metadata) return undefined;
  const { properties = {}, extension } = metadata;
  return Object.create(
    extension?._DEFAULTS ? new extension._DEFAULTS() : (getDefaultValues(properties, freeze) ?? null),
  );
}

/** The same record for every component of the class: it inherits what the metadata tells. */
function getStaticDefaults(
  component: ComponentClass,
  metadata: ComponentMetadata | undefined,
  freeze = false,
): Defaults | undefined {
  if (!staticDefaults.has(component)) staticDefaults.set(component, findStaticDefaults(metadata, freeze));
  return staticDefaults.get(component);
}

/** Adds what the class tells at run time, where the record has no value yet. */
function applyDynamicDefaults(component: ComponentClass, defaults: Defaults): void {
  for (const [name, value] of Object.entries(component.getDynamicDefaults?.() ?? {})) {
    if (defaults[name] === undefined) defaults[name] = value;
  }
}

/** The same record for every component of the class, to read from or to inherit. */
function getDefaults(component: ComponentClass, metadata: ComponentMetadata | undefined, freeze = false): Defaults {
  const known = allDefaults.get(component);
  if (known) return known;
  const defaults: Defaults = Object.create(getStaticDefaults(component, metadata, freeze) ?? null);
  applyDynamicDefaults(component, defaults);
  allDefaults.set(component, defaults);
  return defaults;
}

function getFrozenDefault(name: string, component: ComponentClass, metadata: ComponentMetadata | undefined): unknown {
  return deepFreeze(getDefaults(component, metadata, true)[name]);
}

export const DefaultsUtils = Object.freeze({
  getDefaults,
  getStaticDefaults,
  applyDynamicDefaults,
  getFrozenDefault,
});
