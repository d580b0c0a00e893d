/**
 * Runs inside the interpreter before each script, and creates the objects of the script API there. Their methods call
 * the code outside the interpreter, which identifies the objects by numbers.
 */
export const prelude = `(call, surroundings) => {
  'use strict';
  const { parse, stringify } = JSON;
  const { kinds, objects, functions } = parse(surroundings);
  const numbers = new WeakMap();

  const pass = (value) => (numbers.has(value) ? { object: numbers.get(value) } : { value });
  const ask = (id, method, parameters) => {
    const answer = parse(call(id, method, stringify(parameters.map(pass))));
    if (answer.error !== undefined) throw new Error(answer.error);
    if (answer.objects) return answer.objects.map(make);
    return answer.object ? make(answer.object) : answer.value;
  };
  const prototypes = kinds.map((methods) => {
    const prototype = {};
    for (const method of methods) {
      prototype[method] = function (...parameters) {
        return ask(numbers.get(this), method, parameters);
      };
    }
    return prototype;
  });
  const make = ({ kind, id }) => {
    const object = Object.create(prototypes[kind]);
    numbers.set(object, id);
    return object;
  };

  for (const [name, reference] of Object.entries(objects)) globalThis[name] = make(reference);
  // Plain functions, since "new" is used with some.
  for (const name of kinds[functions.kind]) {
    globalThis[name] = function (...parameters) {
      return ask(functions.id, name, parameters);
    };
  }
}`;
