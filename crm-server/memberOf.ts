/**
 * Returns a member of the object itself. Names from requests could also be those of members that every object inherits.
 */
export function memberOf<Value>(object: Readonly<Record<string, Value>>, name: string): Value | undefined {
  return Object.hasOwn(object, name) ? object[name] : undefined;
}
