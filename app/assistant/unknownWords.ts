import { bot } from 'vkcore';
import { getTranslatedText } from './texts.ts';

const Type = bot.BotUserActionType;

/** Kinds of examples for each question. Without a question, the examples are new requests. */
const examples: Readonly<Partial<Record<string, string>>> = {
  [Type.CONFIRM_COMMIT_CREATE]: 'save',
  [Type.CONFIRM_COMMIT_CREATE_NO_RESPONSE]: 'save',
  [Type.CONFIRM_CONTEXT]: 'confirm',
  [Type.CONFIRM_CANCEL]: 'confirm',
  [Type.PICK_ONE]: 'choice',
  [Type.DID_YOU_MEAN]: 'choice',
  [Type.PROMPT]: 'name',
  [Type.PROMPT_REPEAT]: 'name',
  [Type.PROMPT_OBJECT]: 'type',
  [Type.CONFIRM_FOLLOWUP_TYPE]: 'type',
  [Type.CREATE_FIELD_INPUT]: 'type',
};

/** The assistant doesn't know where the user is, but a page of the app does. */
const isNearby = (words: string): boolean => /\b(?:(?:near|close to|around) (?:me|here)|nearby)\b/i.test(words);

/** Says which words the assistant doesn't understand, and what the user can say instead. */
export const describeUnknownWords = ({ unknownWords = [], question = Type.MESSAGE }: bot.MessageUserAction): string =>
  getTranslatedText('VK_NOT_UNDERSTOOD', {
    WORDS: unknownWords.map((words) => `“${words.trim()}”`).join(', '),
    QUESTION: unknownWords.some(isNearby) ? 'nearby' : (examples[question] ?? 'none'),
  });
