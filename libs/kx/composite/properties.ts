import type { PropertiesMetadata } from '../elements/metadata.ts';

/** Gives a component access to the properties of its own element. */
export interface OwnProperties {
  /** Returns a property's value. Computations that call this run again when the value changes. */
  followProperty(path: string): unknown;
  setOwnProperty(path: string, value: unknown): void;
}

const owner = Symbol('owner');

interface Owned {
  readonly [owner]: OwnProperties;
}

/**
 * Creates the prototype for the `properties` of all view models of one tag, with an accessor for each declared
 * property.
 */
export function makeAccessors(properties: PropertiesMetadata): object {
  const accessors = {
    getProperty(this: Owned, path: string) {
      return this[owner].followProperty(path);
    },
    setProperty(this: Owned, path: string, value: unknown) {
      this[owner].setOwnProperty(path, value);
    },
  };
  for (const [name, { _derived }] of Object.entries(properties)) {
    if (_derived) continue;
    Object.defineProperty(accessors, name, {
      enumerable: true,
      get(this: Owned) {
        return this[owner].followProperty(name);
      },
      set(this: Owned, value: unknown) {
        this[owner].setOwnProperty(name, value);
      },
    });
  }
  return accessors;
}

/** Creates the `properties` of one element. The component must make sure that the type matches the metadata. */
export function makeProperties<Properties extends object>(accessors: object, own: OwnProperties): Properties {
  return Object.create(accessors, { [owner]: { value: own } });
}
