/*
 * Converts raw feed items into activities that the stream can show and link to. The type of an
 * item's object selects a function that returns only the fields it knows, and these are laid over
 * common defaults. Times stay raw until the fields are merged, and only then is the timestamp
 * formatted for the user. Each item is converted on its own, so one that fails is logged and left
 * out without affecting its neighbours.
 */
import { log } from 'vkcore';
import { say } from '../../../../i18n/activityStream.ts';
import { readWholeDays } from '../../../../templates/values/activityDates.ts';
import { breakLines, toPlainMarkup } from '../../shared/plainMarkup.ts';
import { formatActivityTime } from './activityTime.ts';
import { readEmail } from './email.ts';
import { type FeedItem, isFeedItem, Payload, readChanges, toText } from './feedItem.ts';
import { describeInteraction, type StreamSubject } from './interaction.ts';
import type { ActivityPanelFields, PanelChanges } from './panelFields.ts';

/** Record that an activity links to. */
export interface NavigationInfo {
  /** Undefined if the app has no screen for such records. */
  readonly entityName: string | undefined;
  readonly props: { readonly key: unknown };
  readonly isDrillable: boolean;
}

/**
 * The raw members of the item are kept beside the derived ones.
 */
export interface Activity extends FeedItem {
  readonly objectType: string;
  readonly activityPanelFields: ActivityPanelFields;
  readonly navigationInfo: NavigationInfo;
}

/** Record that the feeds belong to, and the record types that the app shows. */
export interface FeedHost extends StreamSubject {
  readonly key: unknown;
  /**
   * Holds names in the form of `entityNames`, such as "tasks", not the feed's types, such as
   * "Task".
   */
  readonly activeResources: readonly string[];
}

/**
 * Types without an entry, such as "Note", get no link.
 */
const entityNames: Readonly<Record<string, string | undefined>> = {
  Account: 'accounts',
  Appointment: 'appointments',
  Task: 'tasks',
  Opportunity: 'opportunities',
  Lead: 'leads',
  Partner: 'partners',
  Contact: 'contacts',
};

/**
 * The type comes from the server. Without the check for own members, a type such as "constructor"
 * would find an inherited member of the object.
 */
export const getEntityName = (kind: string): string | undefined =>
  Object.hasOwn(entityNames, kind) ? entityNames[kind] : undefined;

/** Feeds have no type of their own for logged visits. They contain them as appointments with another code. */
const isCallReport = (payload: Payload) => payload.read('ActivityFunctionCode') === 'CALLREPORT';

type Describe = (item: FeedItem, payload: Payload, host: FeedHost) => PanelChanges;

/**
 * Returns no subtitle at all if the owner is missing, so that spreading the result doesn't replace
 * the default with undefined.
 */
const describeOwner = (payload: Payload): PanelChanges =>
  payload.has('OwnerName')
    ? {
        feedItemSubtitle: say('labels.activityStreamUpdate', say('labels.Owner'), payload.read('OwnerName')),
      }
    : {};

const describeUpdate: Describe = (item) => {
  const updates = readChanges(item).map(({ label, value }) => say('labels.activityStreamUpdate', label, value));
  return {
    feedItemTitle: toText(item.summary),
    feedItemTitleDateTime: toText(item.published),
    feedItemIcon: 'edit',
    feedItemUpdates: updates,
    feedItemSubtitle: updates.join(' '),
  };
};

const describeAppointment: Describe = (_item, payload) => {
  const [from, to] = ['ActivityStartDate', 'ActivityEndDate'].map((name) => payload.read(name, 'valueDateTime'));
  // Recognizes appointments that last whole days, such as one from 00:00:00 to 23:59:59 UTC, and
  // sets `AllDayFlag` for them.
  const values = readWholeDays('appointments', { ActivityStartDate: from, ActivityEndDate: to });
  const time = toText(values.ActivityStartDate);
  // Keeps the first 10 characters for a whole day, as in "2026-03-11". The formatters omit the
  // hour for a text of that length.
  const start = values.AllDayFlag ? time.slice(0, 'yyyy-mm-dd'.length) : time;
  // Without a start, the timestamp remains the time of publication. Logged visits get "people",
  // and since `describePendingTime` requires "calendar", it never says that they start.
  return {
    feedItemTitle: payload.read('Subject'),
    feedItemIcon: isCallReport(payload) ? 'people' : 'calendar',
    ...(payload.has('ActivityDescription') && { feedItemCallNote: payload.read('ActivityDescription', 'valueClob') }),
    ...describeOwner(payload),
    ...(start && {
      feedItemTitleDateTime: start,
      feedItemLabel: payload.labelOf('ActivityStartDate'),
      feedItemTimestamp: start,
    }),
  };
};

const describeTask: Describe = (_item, payload) => ({
  feedItemTitle: payload.read('Subject'),
  feedItemIcon: 'task',
  ...describeOwner(payload),
  ...(payload.has('DueDate') && {
    feedItemTitleDate: payload.read('DueDate', 'valueDate'),
    feedItemLabel: payload.labelOf('DueDate'),
  }),
});

const describeEmail: Describe = (item, payload) => {
  const source = payload.read('ProcessingAPPCd');
  const count = payload.has('MessageCount') ? `(${payload.read('MessageCount')})` : '';
  // Only an email with no source or with "MANUAL" can be edited; any other source, such as
  // "OUTLOOK", turns editing off.
  return {
    feedItemTitle: `${payload.has('MessageTitle') ? payload.read('MessageTitle') : '(no subject)'} ${count}`,
    feedItemIcon: 'email',
    feedItemTitleDateTime: payload.read('MessageSendDate', 'valueDateTime'),
    feedItemEmailDetails: readEmail(item, payload),
    feedItemEnableMessageEdit: source === '' || source === 'MANUAL',
  };
};

const charactersByEntity: Readonly<Record<string, string | undefined>> = {
  lt: '<',
  gt: '>',
  quot: '"',
  '#39': "'",
  amp: '&',
};

/** Returns the first line of a note. If that's a single character, such as a bullet, returns the whole text. */
function toNoteTitle(markup: string): string {
  // Tags are removed before entities are decoded, or "&lt;line&gt;" would become a tag and vanish.
  // All entities are decoded in one pass, so "&amp;lt;" ends as "&lt;" and not "<". Those without
  // an entry in the table, such as "&nbsp;", become a space.
  const text = toPlainMarkup(breakLines(markup))
    .replace(/<[^>]*>/g, '')
    .replace(/&(nbsp|mdash|lt|gt|quot|#39|amp);/gi, (_, name: string) => charactersByEntity[name.toLowerCase()] ?? ' ')
    .trim();
  const end = text.indexOf('\n');
  // A break at index 1 follows a single character, so "-\nBoth stay" is returned whole. So is a
  // text without a break, where the index is -1.
  return end >= 2 ? text.slice(0, end).trim() : text;
}

const describeNote: Describe = (item, payload) => ({
  feedItemTitle: toNoteTitle(payload.read('NoteTxt', 'valueClob')),
  feedItemTitleDateTime: toText(item.published),
  feedItemIcon: 'notes',
});

/**
 * An item of another type is still shown, with the defaults of `toActivity`.
 */
const descriptions: ReadonlyMap<string, Describe> = new Map([
  ['Account', describeUpdate],
  ['Contact', describeUpdate],
  ['Opportunity', describeUpdate],
  ['Lead', describeUpdate],
  ['Appointment', describeAppointment],
  ['Task', describeTask],
  ['ConversationMessage', describeEmail],
  ['Note', describeNote],
  ['Interaction', describeInteraction],
]);

function toActivity(item: FeedItem, host: FeedHost): Activity {
  const { type, id } = item.object;
  const objectType = toText(type);
  const payload = new Payload(item);
  const entityName = isCallReport(payload) ? 'callReports' : getEntityName(objectType);
  // The description is spread last so that it overrides the defaults, such as an appointment's
  // start replacing the time of publication.
  const fields = {
    feedItemTitle: '',
    feedItemSubtitle: '',
    feedItemIcon: '',
    feedItemTimestamp: toText(item.published),
    feedItemUpdates: [],
    feedItemEnableMessageEdit: true,
    ...descriptions.get(objectType)?.(item, payload, host),
  } as const;
  // Ids may be texts or numbers, so both sides are compared as text: "7" and 7 are the same
  // record. A link to the record that is already open would lead nowhere new.
  const isDrillable =
    entityName !== undefined && host.activeResources.includes(entityName) && String(id) !== String(host.key);
  return {
    ...item,
    objectType,
    activityPanelFields: { ...fields, feedItemTimestamp: formatActivityTime(fields.feedItemTimestamp) },
    navigationInfo: { entityName, props: { key: id }, isDrillable },
  };
}

/** Converts a feed's answer into activities, in the same order. Logs and skips items that can't be read. */
export function transformFeedApiResponse(items: readonly unknown[], host: FeedHost): readonly Activity[] {
  return items.flatMap((item) => {
    try {
      // An unsuitable item throws inside the `try`, so it's logged the same way as a failed
      // conversion. The empty list makes `flatMap` drop it.
      if (isFeedItem(item)) return [toActivity(item, host)];
      throw new Error('The item has no object');
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to read an item of the activity stream: ', error);
      return [];
    }
  });
}
