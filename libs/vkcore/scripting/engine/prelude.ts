/**
 * Runs inside the interpreter before each script, and creates the objects of the script API there. Their methods call
 * the code outside the interpreter, which identifies the objects by numbers.
 */
export const prelude = `(call, environment) => {
  'use strict';
  const { parse, stringify } = JSON;
  const { kinds, objects, functions } = parse(environment);
  const objectIds = new WeakMap();

  const toPassedValue = (value) => (objectIds.has(value) ? { object: objectIds.get(value) } : { value });
  const callHost = (id, method, parameters) => {
    const answer = parse(call(id, method, stringify(parameters.map(toPassedValue))));
    if (answer.error !== undefined) throw new Error(answer.error);
    if (answer.objects) return answer.objects.map(createObject);
    return answer.object ? createObject(answer.object) : answer.value;
  };
  const prototypes = kinds.map((methods) => {
    const prototype = {};
    for (const method of methods) {
      prototype[method] = function (...parameters) {
        return callHost(objectIds.get(this), method, parameters);
      };
    }
    return prototype;
  });
  const createObject = ({ kind, id }) => {
    const object = Object.create(prototypes[kind]);
    objectIds.set(object, id);
    return object;
  };

  for (const [name, reference] of Object.entries(objects)) globalThis[name] = createObject(reference);
  // Plain functions, since "new" is used with some.
  for (const name of kinds[functions.kind]) {
    globalThis[name] = function (...parameters) {
      return callHost(functions.id, name, parameters);
    };
  }
}`;
