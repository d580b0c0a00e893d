import { bot, type model, services } from 'vkcore';
import { inSentence } from '../i18n/inSentence.ts';
import type { BotOption } from '../kestrix-composites/kx-vkm/bot-message/index.ts';

/** The words of a message: a text, further lines in a bubble of their own, and buttons. */
export interface Said {
  readonly text?: string | undefined;
  readonly lines?: readonly string[];
  readonly options?: readonly BotOption[];
}

/** What a type of records is called in the middle of a sentence. */
export interface Labels {
  readonly one: string;
  readonly many: string;
}

/** Undefined for a type, or a child collection of it, that the application definition does not know. */
export async function findLabels(objectName: string | undefined, childName?: string): Promise<Labels | undefined> {
  if (!objectName) return undefined;
  const type = (await services.MetadataProvider.getInstance()).findType(objectName);
  if (!childName) return type && { one: inSentence(type.labelSingular), many: inSentence(type.label) };
  const child = type?.children.get(childName);
  return child && { one: inSentence(child.labelSingular), many: inSentence(child.label) };
}

/** What kind of appointment it is, as users call it. */
export async function findActivityType(row: model.Row | undefined): Promise<string> {
  const code = row?.get('ActivityTypeCode');
  const types = code ? await bot.BotLovProvider.getInstance().getLov('appointments', 'ActivityTypeCode') : [];
  const meaning = types.find(({ LookupCode }) => LookupCode === code)?.Meaning;
  return typeof meaning === 'string' ? inSentence(meaning) : ((await findLabels('appointments'))?.one ?? '');
}
