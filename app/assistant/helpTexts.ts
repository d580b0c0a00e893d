/*
 * Picks the sample questions that the assistant shows when the user asks for help. The resource
 * name selects an entry in a table, and the entry holds one text key for a list and another for a
 * record. For a record, the entry's `describe` turns the record's data into the parameters of the
 * text, with fallbacks for empty fields.
 */
import type { bot } from 'vkcore';
import { isEmpty } from '../templates/record.ts';
import { getFormattedItemValue } from '../templates/values/formatValue.ts';
import { getTranslatedText, type TextParameters } from './texts.ts';

interface HelpTexts {
  readonly list: string;
  readonly record: string;
  /**
   * The parameter names differ from entry to entry, because they have to match the placeholders of
   * that entry's `record` text.
   */
  describe(data: Readonly<Record<string, unknown>>): TextParameters;
}

/**
 * An empty value becomes a falsy text, so callers can add a fallback with `||`.
 */
const textOf = (value: unknown) => (isEmpty(value) ? '' : String(value));

/** The texts leave out the account if it's "none". */
const accountIn = ({ accountName }: Readonly<Record<string, unknown>>) => textOf(accountName) || 'none';

const helpTexts: Readonly<Partial<Record<string, HelpTexts>>> = {
  accounts: {
    list: 'VK_HELP_ACCOUNT_LIST',
    record: 'VK_HELP_ACCOUNT',
    describe: ({ displayName }) => ({ FIELD_VALUE: textOf(displayName) }),
  },
  appointments: {
    list: 'VK_HELP_APPOINTMENT_LIST',
    record: 'VK_HELP_APPOINTMENT',
    describe: (data) => ({
      APPT_START_DATE: textOf(getFormattedItemValue('date', data.apptDate)),
      APPT_TYPE: textOf(data.apptType).toLowerCase(),
      APPT_ACCOUNT: accountIn(data),
    }),
  },
  opportunities: {
    list: 'VK_HELP_OPPORTUNITY_LIST',
    record: 'VK_HELP_OPPORTUNITY',
    describe: (data) => ({ OPTY_NAME: textOf(data.displayName), OPTY_ACCOUNT: accountIn(data) }),
  },
  contacts: {
    list: 'VK_HELP_CONTACT_LIST',
    record: 'VK_HELP_CONTACT',
    describe: ({ displayName }) => ({ OBJ_VALUE: textOf(displayName) }),
  },
  leads: {
    list: 'VK_HELP_LEAD_LIST',
    record: 'VK_HELP_LEAD',
    describe: (data) => ({ LEAD_NAME: textOf(data.displayName), LEAD_ACCOUNT: accountIn(data) }),
  },
  serviceRequests: {
    list: 'VK_HELP_SERVICE_REQUEST_LIST',
    record: 'VK_HELP_SERVICE_REQUEST',
    describe: (data) => ({ SR_NAME: textOf(data.displayName), SR_ACCOUNT: accountIn(data) }),
  },
  tasks: {
    list: 'VK_HELP_TASK_LIST',
    record: 'VK_HELP_TASK',
    describe: ({ displayName, ownerName }) => ({
      TASK_NAME: textOf(displayName),
      OBJ_VALUE: textOf(ownerName) || 'none',
    }),
  },
};

/** Returns examples of questions about a list or a record. Undefined for types without such a text. */
export function getHelpMessage(action: bot.HelpMessageUserAction): string | undefined {
  const { resource = '', category, data, predefinedQuery } = action;
  // Comes before the lookup, so this query gets its text even without a resource.
  if (predefinedQuery === 'Pipeline') return getTranslatedText('VK_HELP_PIPELINE');
  const texts = helpTexts[resource];
  if (!texts) return undefined;
  // Without data there is nothing for `describe` to read, so the list text also serves a record
  // that hasn't been passed along.
  return category === 'list' || !data
    ? getTranslatedText(texts.list)
    : getTranslatedText(texts.record, texts.describe(data));
}
