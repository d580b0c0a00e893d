import type { IBotResponse } from '../contract/botResponse.ts';

/** Returns the most likely intent in the form of CREATE_SALES_RECORDS. Empty if there's none. */
export function intentOf({ intentMatches }: Pick<IBotResponse, 'intentMatches'>): string {
  const [best] = [...(intentMatches?.summary ?? [])].sort((one, other) => other.score - one.score);
  return best?.intent.trim().toUpperCase().replace(/\s+/g, '_') ?? '';
}

/** Whether the user wants to add a record. */
export const isCreation = (answer: IBotResponse): boolean => intentOf(answer).startsWith('CREATE');

/** Whether the user asks for records, or for their number. */
export const isSearch = (answer: IBotResponse): boolean => /^(?:GET|COUNT)/.test(intentOf(answer));

/** Whether the user limits or continues the last list. */
export const isFilter = (answer: IBotResponse): boolean => intentOf(answer).startsWith('FILTER');
