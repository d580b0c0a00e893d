import { deepFreeze } from './deepFreeze.ts';
import { type DefaultsMetadata, getDefaultValues } from './defaultValues.ts';

type Defaults = Record<string, unknown>;

/** A component class. It can have defaults that are only known at run time. */
export interface ComponentClass {
  readonly prototype: object;
  getDynamicDefaults?(): Readonly<Defaults> | undefined;
}

export interface ComponentMetadata {
  readonly properties?: DefaultsMetadata;
  /** `_DEFAULTS` is a class whose instances contain the defaults, instead of those that the properties declare. */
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

/** Returns a record that inherits the defaults from the metadata. All components of the class share it. */
function getStaticDefaults(
  component: ComponentClass,
  metadata: ComponentMetadata | undefined,
  freeze = false,
): Defaults | undefined {
  if (!staticDefaults.has(component)) staticDefaults.set(component, findStaticDefaults(metadata, freeze));
  return staticDefaults.get(component);
}

/** Adds the class's run-time defaults for members that have no value yet. */
function applyDynamicDefaults(component: ComponentClass, defaults: Defaults): void {
  for (const [name, value] of Object.entries(component.getDynamicDefaults?.() ?? {})) {
    if (defaults[name] === undefined) defaults[name] = value;
  }
}

/** Returns all defaults. All components of the class share this record, and can read it or inherit from it. */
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
