type Class<Instance> = new () => Instance;

type FieldName<Fields> = {
  [Name in keyof Fields]: Fields[Name] extends (...args: never) => unknown ? never : Name;
}[keyof Fields];

type Getters<Fields> = { [Name in FieldName<Fields> & string as `get${Capitalize<Name>}`]: () => Fields[Name] };

type Setters<Fields> = {
  [Name in FieldName<Fields> & string as `set${Capitalize<Name>}`]: (value: Fields[Name]) => void;
};

/** Adds a getter and a setter for each field, such as `getTitle` and `setTitle` for `title`. Keeps existing methods. */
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
  }
  return Descriptor as Class<Fields & Getters<Fields> & Setters<Fields>>;
}

/** Like `withAccessors`, for fields that only the database sets. */
export const withGetters: <Fields extends object>(Descriptor: Class<Fields>) => Class<Fields & Getters<Fields>> =
  withAccessors;
