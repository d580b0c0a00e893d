import { isObject } from '../runtime/isObject.ts';

/** In percent. Below it stand logos, edges and the grain of the table. */
const enough = 55;

/** The engine is never sure of one, since it is no word. But chance makes none, and it tells the name and the company. */
const mailAddress = /[\w-]\s*@\s*[\w-]+\s*\.\s*[\w-]{2}/;

const listOf = (value: unknown, name: string): readonly unknown[] => {
  const list = isObject(value) ? value[name] : undefined;
  return Array.isArray(list) ? list : [];
};

/** The lines that the engine is sure of, in the order in which it found them. */
export function readLines(answer: unknown): readonly string[] {
  return listOf(answer, 'blocks')
    .flatMap((block) => listOf(block, 'paragraphs'))
    .flatMap((paragraph) => listOf(paragraph, 'lines'))
    .flatMap((line) => {
      if (!isObject(line) || typeof line.text !== 'string') return [];
      if (Number(line.confidence) < enough && !mailAddress.test(line.text)) return [];
      return /[\p{L}\p{N}]{2}/u.test(line.text) ? line.text.trim() : [];
    });
}
