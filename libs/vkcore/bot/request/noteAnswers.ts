/*
 * Takes a question that found exactly one record but left some words unused, and looks for those
 * words in the record's notes. If one note has them all, the answer becomes a copy that shows the
 * notes; otherwise the result passes through as it came.
 */
import { orElse } from '../../log/attempts.ts';
import { decodeBase64 } from '../../stores/base64.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { hasWordStart } from '../language/phrases.ts';
import { isQuestion } from '../transform/selection.ts';
import { fetchDetailRow } from './queries.ts';

const child = 'Note';

/**
 * Answers "what's the gate code at Kerrigan" with the customer's note about it. Returns other answers unchanged, such as those that
 * ignore no words.
 */
export async function answerFromNotes({ query }: IBotResponse, result: BotQueryResult): Promise<BotQueryResult> {
  const { resource = '', ignoredConditions = [], intent, userAction, deviceAction } = result;
  const [row, other] = result.getRows()?.rows ?? [];
  const isAboutOne = row !== undefined && !other && intent === 'GET' && !userAction && !deviceAction && !result.child;
  if (!isAboutOne || ignoredConditions.length === 0 || !isQuestion(query)) return result;
  // A condition can hold several words: ['gate code', 'Kerrigan'] becomes gate, code and Kerrigan,
  // each checked separately.
  const words = ignoredConditions.join(' ').split(/\s+/);
  return orElse('Failed to read the notes of a record: ', result, async () => {
    const whole = await fetchDetailRow(row.currentValues, resource);
    const [parent] = whole.rows;
    // Types without notes count as 0, so no child rows are requested from them.
    const count = parent?.getDefinition().children.has(child) ? parent.getChildRowCount(child) : 0;
    const texts = Array.from({ length: count }, (_, index) => String(parent?.getChildRow(child, index)?.NoteTxt ?? ''));
    const isFound = texts.some((text) => {
      const note = new TextDecoder().decode(decodeBase64(text));
      // One note must contain every word; "gate" in one and "code" in another don't count.
      return words.every((word) => hasWordStart(note, word));
    });
    if (!isFound) return result;
    const notes = Object.assign(result.clone(), { child, ignoredConditions: undefined });
    notes.setRows(resource, whole);
    return notes;
  });
}
