import { isObject } from '../runtime/isObject.ts';

/** In percent. Below it stand logos, edges and the grain of the table. */
const enough = 55;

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
      if (!isObject(line) || typeof line.text !== 'string' || Number(line.confidence) < enough) return [];
      return /[\p{L}\p{N}]{2}/u.test(line.text) ? line.text.trim() : [];
    });
}
