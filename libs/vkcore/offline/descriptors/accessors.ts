import type { RecordValues } from '../../util/values.ts';
import { decodeValues, encodeJSON } from './json.ts';

type Class<Instance> = new () => Instance;

/** Names of the fields, without the methods. */
type FieldName<Fields> = {
  [Name in keyof Fields]: Fields[Name] extends (...args: never) => unknown ? never : Name;
}[keyof Fields] &
  string;

/** Names of the fields that the database stores as JSON. */
type ValuesName<Fields> = {
  [Name in keyof Fields]: Fields[Name] extends RecordValues | null ? Name : never;
}[keyof Fields] &
  string;

type Getters<Fields> = { [Name in FieldName<Fields> as `get${Capitalize<Name>}`]: () => Fields[Name] } & {
  [Name in ValuesName<Fields> as `${Name}AsString`]: () => string;
} & { [Name in ValuesName<Fields> as `${Name}FromString`]: (text: string | null | undefined) => void };

type Setters<Fields> = { [Name in FieldName<Fields> as `set${Capitalize<Name>}`]: (value: Fields[Name]) => void };

/**
 * Adds a getter and a setter for each field, such as `getTitle` and `setTitle` for `title`. Values of records can also
 * be converted to JSON and back, such as `payload` with `payloadAsString` and `payloadFromString`. Keeps existing
 * methods.
 */
export function withAccessors<Fields extends object>(
  Descriptor: Class<Fields>,
): Class<Fields & Getters<Fields> & Setters<Fields>> {
  const { prototype } = Descriptor;
  for (const field of Object.keys(new Descriptor())) {
    const suffix = field.charAt(0).toUpperCase() + field.slice(1);
    prototype[`get${suffix}`] ??= function () {
      return this[field];
    };
    prototype[`set${suffix}`] ??= function (value: unknown) {
      this[field] = value;
    };
    prototype[`${field}AsString`] = function () {
      return encodeJSON(this[field]);
    };
    prototype[`${field}FromString`] = function (text: string | null | undefined) {
      this[field] = decodeValues(text);
    };
  }
  return Descriptor as Class<Fields & Getters<Fields> & Setters<Fields>>;
}
