import type { Context, Sentence } from './sentence.ts';
import { toWords } from './words.ts';

/** A value in a sentence, with the range of its words. */
export interface Found {
  readonly slot: string;
  readonly value: unknown;
  readonly from: number;
  readonly to: number;
}

/** One way to read the words from a position. `end` is the position after them. */
export interface Reading {
  readonly end: number;
  readonly found: readonly Found[];
}

/** Returns all ways to read the words from a position, the preferred ones first. */
export type Reader = (sentence: Sentence, at: number) => readonly Reading[];

/** Reads the contents of each slot. */
export type Slots = Readonly<Record<string, Reader>>;

const nothing: readonly Reading[] = [];

/** All words in phrases. Others can only be names or the user's own text. */
export const knownWords = new Set<string>();

function readWord(text: string): Reader {
  knownWords.add(text);
  return (sentence, at) => {
    const word = sentence.words[at]?.text;
    // "Gerard's here" and "Gerard is here"
    if (word === text || (text === "'s" && word === 'is')) return [{ end: at + 1, found: [] }];
    sentence.noteFailure(at);
    return nothing;
  };
}

const inOrder =
  (parts: readonly Reader[]): Reader =>
  (sentence, at) => {
    let readings: readonly Reading[] = [{ end: at, found: [] }];
    for (const part of parts) {
      readings = readings.flatMap(({ end, found }) =>
        part(sentence, end).map((next) => ({ end: next.end, found: [...found, ...next.found] })),
      );
      if (readings.length === 0) return nothing;
    }
    return readings;
  };

const anyOf =
  (parts: readonly Reader[]): Reader =>
  (sentence, at) =>
    parts.flatMap((part) => part(sentence, at));

const optional =
  (part: Reader): Reader =>
  (sentence, at) => [...part(sentence, at), { end: at, found: [] }];

/** Adds a value for the words that the part reads. */
const withValue =
  (slot: string, value: string, part: Reader): Reader =>
  (sentence, at) =>
    part(sentence, at).map(({ end, found }) => ({ end, found: [{ slot, value, from: at, to: end }, ...found] }));

const readSlot =
  (slot: string): Reader =>
  (sentence, at) =>
    sentence.read(slot, at);

const renamed =
  (slot: string, type: string): Reader =>
  (sentence, at) =>
    sentence.read(type, at).map(({ end, found }) => ({
      end,
      // The first value is that of the slot itself.
      found: found.map((each, index) => (index === 0 ? { ...each, slot } : each)),
    }));

const signs = /\{(\w+)(?:=(\w+))?\}|<(\w+)(?:=(\w+))?:|[[\]()|>]|[^\s[\]()|<>{}]+(?:\(\w+\))?/gu;

/**
 * Compiles phrases in this notation:
 *
 * - `(call|ring up)`: one of these. The first one counts if several lead to a complete sentence.
 * - `[please|now]`: the same, but people can leave them out.
 * - `deal(s)`: with or without these letters
 * - `{day}`: a slot with this name, such as a value, a name or another phrase
 * - `{first=day}`: the same, but the value is called "first", because there's another day
 * - `<open: open|current>`: the words stand for the value "open" in the slot with this name
 * - `<type=tasks: due>`: the words stand for the value "tasks" in the slot "type"
 */
export function compile(phrase: string): Reader {
  const tokens = [...phrase.matchAll(signs)];
  let next = 0;

  function readAlternatives(): Reader {
    const alternatives: Reader[][] = [[]];
    while (next < tokens.length) {
      const [token = '', slot, type, name, value] = tokens[next++] ?? [];
      if (token === ']' || token === ')' || token === '>') break;
      if (token === '|') alternatives.push([]);
      else if (slot) alternatives.at(-1)?.push(type ? renamed(slot, type) : readSlot(slot));
      else alternatives.at(-1)?.push(readPart(token, name, value));
    }
    const parts = alternatives.map((each) => (each.length === 1 && each[0] ? each[0] : inOrder(each)));
    return parts.length === 1 && parts[0] ? parts[0] : anyOf(parts);
  }

  function readPart(token: string, name?: string, value?: string): Reader {
    if (name) return withValue(name, value ?? name, readAlternatives());
    if (token === '[') return optional(readAlternatives());
    if (token === '(') return readAlternatives();
    if (token === "'s" || token === '-') return readWord(token);
    const [, stem = token, ending = ''] = /^(.+)\((\w+)\)$/.exec(token) ?? [];
    const forms = ending ? [stem + ending, stem] : [stem];
    return anyOf(forms.map((form) => inOrder(toWords(form).map(({ text }) => readWord(text)))));
  }

  return readAlternatives();
}

/** Creates slots that stand for a phrase. */
export const phraseSlots = (phrases: Readonly<Record<string, string>>): Slots =>
  Object.fromEntries(Object.entries(phrases).map(([name, phrase]) => [name, compile(phrase)]));

/** Phrases with functions that return their value from the values inside. They return undefined if there's none. */
export type ValueForms<Value, Values> = readonly (readonly [
  phrase: string,
  read: (values: Partial<Values>, context: Context) => Value | undefined,
])[];

/** Creates a slot for a value that can be said in different ways. */
export function valueSlot<Value, Values>(slot: string, forms: ValueForms<Value, Values>): Slots {
  const readers = forms.map(([phrase, read]) => [compile(phrase), read] as const);
  const reader: Reader = (sentence, at) =>
    readers.flatMap(([readForm, read]) =>
      readForm(sentence, at).flatMap(({ end, found }) => {
        const values: Partial<Values> = Object.assign({}, ...found.map((each) => ({ [each.slot]: each.value })));
        const value = read(values, sentence.context);
        return value === undefined ? [] : [{ end, found: [{ slot, value, from: at, to: end }] }];
      }),
    );
  return { [slot]: reader };
}

/** Creates a slot for single words that a function can convert to a value. */
export function wordSlot(slot: string, toValue: (word: string) => unknown): Slots {
  const reader: Reader = (sentence, at) => {
    const value = toValue(sentence.words[at]?.text ?? '');
    if (value !== undefined) return [{ end: at + 1, found: [{ slot, value, from: at, to: at + 1 }] }];
    sentence.noteFailure(at);
    return nothing;
  };
  return { [slot]: reader };
}
