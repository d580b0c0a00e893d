import type { PropertiesMetadata } from '../elements/metadata.ts';

/** How a component reaches the properties of its own element. */
export interface OwnProperties {
  /** Computations that read the value this way run again when it changes. */
  followProperty(path: string): unknown;
  setOwnProperty(path: string, value: unknown): void;
}

const owner = Symbol('owner');

interface Owned {
  readonly [owner]: OwnProperties;
}

/** What all elements of one tag share of their view models' `properties`: an accessor for each that metadata declares. */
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

/** The properties of one element. That their type says the same as the metadata is up to the component. */
export function makeProperties<Properties extends object>(accessors: object, own: OwnProperties): Properties {
  return Object.create(accessors, { [owner]: { value: own } });
}
