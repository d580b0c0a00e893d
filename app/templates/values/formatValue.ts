import { log } from 'vkcore';
import { say } from '../../i18n/cards.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import { isValues, type Values } from '../record.ts';

/** The record that the value belongs to. */
interface ValueContext {
  readonly values?: Values;
  readonly childLabel?: string | undefined;
}

type Format = (service: FormattingService, value: unknown, context: ValueContext) => string;

const date: Format = (service, value) => service.formatDate(value);
const dateTime: Format = (service, value) => service.formatDateTime(value);
const wholePercent: Format = (service, value) => service.formatPercentInt(value);

/** Returns the text after the amount, such as "in 2 opportunities". */
function describeOpenDeals(count: number): string {
  const key = (['labels.NO_OPEN_DEALS', 'labels.OPEN_IN_ONE_DEAL'] as const)[count] ?? 'labels.OPEN_IN_DEALS';
  return say(key, count);
}

/** Leaves out a county with the same name as the town. */
const describePlace = (town: string, county: unknown) =>
  typeof county === 'string' && county && !county.endsWith(town) ? `${town}, ${county}` : town;

const describeAddress = (town: string, { AddressLine1: street, County }: Values) =>
  [street, describePlace(town, County)].filter(Boolean).join(', ');

/** Returns the owner of a record in the user's lists, unless it's the user. */
function describeOtherOwner(owner: unknown): string {
  const user = getUserInfo('PartyName');
  return user && owner && owner !== user ? say('labels.OTHER_OWNER', String(owner)) : '';
}

/** By display type. Values of all other types are shown unchanged. */
const formats: ReadonlyMap<string, Format> = new Map<string, Format>([
  ['attachment', (service, value) => service.formatAttachment(value)],
  // Marks closed appointments. Most of the others are planned, as users expect.
  ['canceled', (_, value) => (value === 'CANCELED' || value === 'COMPLETE' ? say(`labels.${value}`) : '')],
  ['critical', (service, value) => service.formatCriticalFlag(value)],
  ['currency', (service, value) => service.formatCurrency(value)],
  ['date', date],
  ['dateRelative', (service, value) => service.formatDateRelative(value)],
  ['datetime', dateTime],
  ['dateTime', dateTime],
  ['dateTimeRelative', (service, value) => service.formatDateTimeRelatively(value)],
  ['external', (service, value, { childLabel = '' }) => service.formatExternalFlag(value, childLabel)],
  ['gauge', wholePercent],
  ['hour', (service, value) => service.formatAppointmentHour(value)],
  ['mobileNumber', (service, value, { values = {} }) => service.formatMobileNumber(value, values)],
  ['monthDateYearLong', (service, value) => service.formatAppointmentLongDate(value)],
  ['openDeals', (_, value) => describeOpenDeals(Number(value))],
  ['otherOwner', (_, value) => describeOtherOwner(value)],
  ['owner', (service, value) => service.formatOwnerFlag(value)],
  ['percent', (service, value) => service.formatPercent(value)],
  ['percentInt', wholePercent],
  ['primary', (service, value, { childLabel = '' }) => service.formatPrimaryFlag(value, childLabel)],
  [
    'staff',
    (service, value) => say(Number(value) === 1 ? 'labels.STAFF_OF_ONE' : 'labels.STAFF', service.formatCount(value)),
  ],
  ['streetAndTown', (_, value, { values = {} }) => describeAddress(String(value), values)],
  ['townAndCounty', (_, value, { values }) => describePlace(String(value), values?.County)],
  ['workPhoneNumber', (service, value, { values = {} }) => service.formatWorkPhoneNumber(value, values)],
]);

/** The search service sends some values as objects that contain both a code and a text. */
function findLocalized(value: unknown): unknown {
  if (!isValues(value)) return value;
  const name = Object.keys(value).find((member) => member.endsWith('_localizedValue'));
  return name ? value[name] : value;
}

/** Formats a value. If that fails, returns it unchanged. */
export function getFormattedItemValue(displayType: string, value: unknown, context: ValueContext = {}): unknown {
  if (value === undefined || value === null) return value;
  const format = formats.get(displayType);
  return format ? formatOrKeep(value, (service) => format(service, value, context)) : findLocalized(value);
}

export function formatAmount(value: unknown, currency: unknown): unknown {
  return formatOrKeep(value, (service) => service.formatCurrencyOfCode(value, currency ? String(currency) : undefined));
}

function formatOrKeep(value: unknown, format: (service: FormattingService) => string): unknown {
  try {
    return format(FormattingService.getInstance());
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to format a value: ', error);
    return value;
  }
}
