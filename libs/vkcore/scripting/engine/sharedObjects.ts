/*
 * Translates between the numbers that a script uses and the real objects on the page. `share`
 * registers the initial objects. After that, `answer` handles each call: it parses the parameters,
 * replaces numbers by objects, calls the method if the object's kind lists it, and registers any
 * shareable result under a number of its own.
 */
import { toError } from '../../errors/toError.ts';
import type { AnswerCall, CallAnswer, ObjectReference, PassedValue } from './sandbox.ts';

/** A kind of object that scripts may use, and the methods that they may call. */
export interface SharedKind {
  /**
   * The first kind in the list that accepts a value determines its methods, so a narrower kind has
   * to precede a wider one.
   */
  has(value: unknown): boolean;
  readonly methods: readonly string[];
}

/**
 * The type of `methods` makes the compiler reject names that `T` doesn't have.
 */
export const kindOf = <T extends object>(
  has: (value: unknown) => value is T,
  methods: readonly (keyof T & string)[],
): SharedKind => ({ has, methods });

export const instancesOf = <T extends object>(
  type: abstract new (...parameters: never[]) => T,
  methods: readonly (keyof T & string)[],
): SharedKind => kindOf((value): value is T => value instanceof type, methods);

/** The objects that one run of a script can use. The script refers to them by numbers, and can't call anything else. */
export class SharedObjects {
  /**
   * The index is the object's `id`. Nothing is removed, so numbers stay valid for the whole run.
   */
  readonly #objects: object[] = [];

  constructor(readonly kinds: readonly SharedKind[]) {}

  share(object: object): ObjectReference {
    const reference = this.#findReference(object);
    if (!reference) throw new TypeError('Scripts may not use this object');
    return reference;
  }

  /**
   * An arrow function, because `ScriptRunner` passes it on without its object.
   */
  readonly answer: AnswerCall = async ({ id, method, parameters }) => {
    try {
      // Serializing within the `try` also turns results that JSON can't represent, such as
      // circular ones, into error answers.
      return JSON.stringify(this.#toAnswer(await this.#call(id, method, JSON.parse(parameters))));
    } catch (error) {
      const failure: CallAnswer = { error: toError(error).message };
      return JSON.stringify(failure);
    }
  };

  #call(id: number, method: string, parameters: readonly PassedValue[]): unknown {
    const object = this.#objects[id];
    const isAllowed = this.kinds.find((kind) => kind.has(object))?.methods.includes(method);
    const calledMethod: unknown = object && isAllowed ? Reflect.get(object, method) : undefined;
    if (typeof calledMethod !== 'function') throw new TypeError(`There is no method "${method}"`);
    // With `[{"object":2},{"value":"a"}]`, the method receives the object number 2 and the string
    // "a".
    const values = parameters.map((passed) => ('object' in passed ? this.#objects[passed.object] : passed.value));
    return Reflect.apply(calledMethod, object, values);
  }

  #toAnswer(result: unknown): CallAnswer {
    const object = this.#findReference(result);
    if (object) return { object };
    const objects = Array.isArray(result) ? result.map((item) => this.#findReference(item)) : [];
    const shared = objects.filter((reference) => reference !== undefined);
    // A list is sent as references only if every item is shareable. Empty and mixed lists are sent
    // as data.
    return shared.length > 0 && shared.length === objects.length ? { objects: shared } : { value: result };
  }

  #findReference(value: unknown): ObjectReference | undefined {
    if ((typeof value !== 'object' && typeof value !== 'function') || value === null) return undefined;
    const kind = this.kinds.findIndex((candidate) => candidate.has(value));
    if (kind < 0) return undefined;
    const knownId = this.#objects.indexOf(value);
    // `push` returns the new length, so the first object gets the number 0.
    return { kind, id: knownId < 0 ? this.#objects.push(value) - 1 : knownId };
  }
}
