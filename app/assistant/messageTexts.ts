import { bot, type model, services } from 'vkcore';
import { toMidSentence } from '../i18n/toMidSentence.ts';
import type { BotOption } from '../kestrix-composites/kx-vkm/bot-message/index.ts';
import { getTranslatedText } from './texts.ts';

/** Content of a message: a text, more lines in a separate bubble, and buttons. */
export interface MessageTexts {
  readonly text?: string | undefined;
  readonly lines?: readonly string[];
  /** Read aloud instead of `lines`. */
  readonly spokenLines?: readonly string[];
  readonly options?: readonly BotOption[];
}

/** "choice": a tap on a card answers the assistant. "home": one card for all records, as on the home page. */
export type CardUse = 'choice' | 'records' | 'home';

/** Texts and cards for a message of the assistant. */
export interface Answer extends MessageTexts {
  readonly isError?: true;
  readonly cards?: CardUse;
  /** Texts for separate bubbles before this one. */
  readonly before?: readonly string[];
}

/** Returns the text of a message. Empty if it has none. */
export const textIn = (payload: unknown): string => {
  const text: unknown = typeof payload === 'object' && payload !== null ? Reflect.get(payload, 'text') : payload;
  return typeof text === 'string' ? text : '';
};

/** Names of an object type, for use within a sentence. */
export interface Labels {
  readonly one: string;
  readonly many: string;
}

/** For types that the application definition doesn't contain. */
export const noLabels: Labels = { one: 'record', many: 'records' };

/** Undefined if the application definition doesn't contain the type, or its child collection. */
export async function findLabels(objectName: string | undefined, childName?: string): Promise<Labels | undefined> {
  if (!objectName) return undefined;
  const type = (await services.MetadataProvider.getInstance()).findType(objectName);
  if (!childName) return type && { one: toMidSentence(type.labelSingular), many: toMidSentence(type.label) };
  const child = type?.children.get(childName);
  return child && { one: toMidSentence(child.labelSingular), many: toMidSentence(child.label) };
}

/** Returns labels such as "open task", for lists without completed records. */
export function openLabels({ one, many }: Labels): Labels {
  const [openOne = one, openMany = many] = [one, many].map((OBJ_TYPE) =>
    getTranslatedText('VK_OPEN_RECORDS', { OBJ_TYPE }),
  );
  return { one: openOne, many: openMany };
}

/** Says that there can be more appointments than the answer shows: "the next appointment", or "the first" of a period */
export const nextLabels = ({ one, many }: Labels, isInPeriod: boolean): Labels => ({
  one: getTranslatedText('VK_NEXT_RECORD', { OBJ_TYPE: one, IS_FIRST: isInPeriod ? 'yes' : 'no' }),
  many,
});

/** Returns the name of an appointment's type, for use within a sentence. */
export async function findActivityType(row: model.Row | undefined): Promise<string> {
  const code = row?.get('ActivityTypeCode');
  const types = code ? await bot.BotLovProvider.getInstance().getLov('appointments', 'ActivityTypeCode') : [];
  const meaning = types.find(({ LookupCode }) => LookupCode === code)?.Meaning;
  return typeof meaning === 'string' ? toMidSentence(meaning) : ((await findLabels('appointments'))?.one ?? '');
}
