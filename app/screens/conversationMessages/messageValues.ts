import type { model } from 'vkcore';
import type { ContextParams } from '../../navigation/navigationParameters.ts';
import { isEmpty, type Values } from '../../templates/record.ts';
import { findTakenOver } from '../interactionEdit/startValues.ts';

/** By the numbers, the conversation names what its messages are about. */
const numbers: Readonly<Record<string, readonly [here: string, there: string]>> = {
  accounts: ['AccountNumber', 'PartyNumber'],
  opportunities: ['OpportunityNumber', 'OptyNumber'],
  leads: ['LeadNumber', 'LeadNumber'],
};

/** What is known of an e-mail before the user writes a word: what it is about, and the contact that it was logged from. */
export function findMessageValues(
  source: model.Row | undefined,
  { childContextEmail: address }: ContextParams = {},
  now = new Date(),
): Values {
  const resource = source?._getResourceName();
  const record = source?.currentValues ?? {};
  const [here, there] = numbers[resource ?? ''] ?? [];
  return {
    SentDate: now.toISOString(),
    ...findTakenOver(resource, record),
    ...(here && there && !isEmpty(record[there]) && { [here]: record[there] }),
    ...(!isEmpty(address) && { To: [address] }),
  };
}
