/*
 * Gathers everything that happened or is planned around one record and brings it into a common
 * shape. `findEntries` joins the results of five finders without sorting them or separating
 * pending from past ones. Its caller does that with `isPending` and `moment`, and then passes the
 * remaining entries to `toItem` for the response. The finders only read the state, and the current
 * time is a parameter, so that all activities of a request are judged by the same moment.
 */
import { isJsonObject, type Json, type JsonObject } from '../route.ts';
import type { State } from '../state.ts';
import { objectsOf, toMoment } from './search/values.ts';

/** `valueMember` is the member in which the service returns the value, such as "valueDate". */
type Attribute = readonly [name: string, label: string, valueMember: string, value: Json | undefined];

/** One entry of a feed. */
export interface Entry {
  readonly kind: string;
  readonly id: string;
  /** Number that the app's forms need to open the entry. */
  readonly puid?: string;
  /**
   * Only activities can be pending. The other finders set this through `happenedAt`, which makes
   * it false.
   */
  readonly isPending: boolean;
  /** Time by which entries are sorted. */
  readonly moment: number;
  readonly published: string;
  readonly summary?: string;
  readonly attributes: readonly Attribute[];
  /** New values of a changed record, by their labels. */
  readonly changes?: Readonly<Record<string, string>>;
  /**
   * Set only for conversations: the ID of the conversation and the number of its messages.
   */
  readonly context?: JsonObject;
}

/** A record that has feeds, and the attributes by which other records refer to it. */
export interface Subject {
  readonly kind: string;
  readonly id: string;
  readonly record: JsonObject;
  /** Notes that the user may read. */
  readonly notes: readonly JsonObject[];
  readonly activityLink: string;
  readonly conversationLink: string;
}

/**
 * For things that are over once they are recorded. The sort time and the published time come from
 * the same value, so that the order of a feed agrees with the times it shows.
 */
const happenedAt = (when: Json | undefined) => ({
  isPending: false,
  moment: toMoment(String(when)),
  published: String(when),
});
/**
 * A resource that doesn't exist counts as empty, so that the finders also work with a seed that
 * lacks it.
 */
const recordsOf = (state: State, resource: string) => state.resources.get(resource)?.all ?? [];
/**
 * Texts of notes and messages are stored as Base64. A missing one becomes an empty text, which
 * `toItem` leaves out.
 */
const decode = (text: Json | undefined) => Buffer.from(String(text ?? ''), 'base64').toString();
const textAttribute = (name: string, value: Json | undefined): Attribute => [name, name, 'valueString', value];

/**
 * Tasks are pending until they are completed or canceled, however late they are. Reports never
 * are. Other appointments are pending until their start, or until their end if they last all day:
 * at 09:01, one that began at 09:00 is past, but an all-day one of the same date is still pending.
 */
function toActivity(activity: JsonObject, now: number): Entry {
  const { ActivityId, ActivityFunctionCode, StatusCode, DueDate, LastUpdateDate } = activity;
  const { ActivityStartDate: start, ActivityEndDate: end = null } = activity;
  const isTask = ActivityFunctionCode === 'TASK';
  const isDone = isTask && (StatusCode === 'COMPLETE' || StatusCode === 'CANCELED');
  // Feeds show when a task was finished, so finished tasks are sorted by that time.
  const plannedTime = isTask ? DueDate : start;
  // Open tasks without a due date and appointments without a start also fall back to the last
  // update. A task that is due on the 9th but was completed on the 3rd is sorted by the 3rd, if it
  // hasn't been changed since.
  const moment = toMoment(String((isDone ? undefined : plannedTime) ?? LastUpdateDate));
  // All-day appointments stay pending until their day is over.
  const isAllDay = /T00:00:00/.test(String(start)) && /T23:59:59/.test(String(end));
  // Reports get the kind "Appointment" too. Their attribute ActivityFunctionCode tells them apart,
  // because other appointments are returned without it.
  const isReport = ActivityFunctionCode === 'CALLREPORT';
  return {
    kind: isTask ? 'Task' : 'Appointment',
    id: String(ActivityId),
    // A visit can be over before its planned time.
    isPending: isTask
      ? !isDone
      : !isReport && StatusCode !== 'COMPLETE' && (isAllDay ? toMoment(String(end)) : moment) >= now,
    moment,
    published: String(LastUpdateDate),
    attributes: [
      textAttribute('Subject', activity.Subject),
      ['OwnerName', 'Owner', 'valueString', activity.OwnerName],
      ...(isReport
        ? [
            textAttribute('ActivityFunctionCode', ActivityFunctionCode),
            ['ActivityDescription', 'Notes', 'valueClob', activity.ActivityDescription] as const,
          ]
        : []),
      ...(isTask
        ? [['DueDate', 'Due date', 'valueDate', DueDate] as const]
        : [
            ['ActivityStartDate', 'Start', 'valueDateTime', start] as const,
            ['ActivityEndDate', 'End', 'valueDateTime', end] as const,
          ]),
    ],
  };
}

function findActivities(state: State, { activityLink, id }: Subject, now: number): readonly Entry[] {
  // Compares as text, because the ID comes from the path of the request, while records can contain
  // numbers.
  const activities = recordsOf(state, 'activities').filter((activity) => String(activity[activityLink]) === id);
  // Start and subject together link a visit to its report if the visit doesn't contain the
  // report's ID.
  const nameOf = ({ Subject, ActivityStartDate }: JsonObject) => `${toMoment(String(ActivityStartDate))} ${Subject}`;
  const reports = activities.filter(({ ActivityFunctionCode }) => ActivityFunctionCode === 'CALLREPORT');
  const reportNames = new Set(reports.map(nameOf));
  const reportKeys = new Set(reports.map(({ ActivityId }) => String(ActivityId)));
  // Either link is enough. Reports are taken from the activities of this record, so a report that
  // belongs only to another record doesn't hide the visit here.
  const isReported = (activity: JsonObject) =>
    reportKeys.has(String(activity.CallReportId)) || reportNames.has(nameOf(activity));
  // The first filter removes nothing but appointments. Canceled tasks therefore remain and appear
  // as past entries.
  return (
    activities
      // Canceled appointments are neither pending nor past activities. Reported ones are represented by their report.
      .filter(
        (activity) =>
          activity.ActivityFunctionCode !== 'APPOINTMENT' ||
          (activity.StatusCode !== 'CANCELED' && !isReported(activity)),
      )
      // Skips the series itself: each of its appointments has its own entry.
      .filter(({ RecurRecType }) => RecurRecType !== 'S')
      .map((activity) => toActivity(activity, now))
  );
}

/**
 * A note without a creation date gets the time of the record's last update, so that it still has a
 * place in the order.
 */
const findNotes = ({ record, notes }: Subject): readonly Entry[] =>
  notes.map(({ NoteId, NoteTxt, CreationDate }) => ({
    kind: 'Note',
    id: String(NoteId),
    ...happenedAt(CreationDate ?? record.LastUpdateDate),
    attributes: [['NoteTxt', 'Note', 'valueClob', decode(NoteTxt)]],
  }));

function findInteractions(state: State, { conversationLink, id }: Subject): readonly Entry[] {
  // The type must match too, because a code identifies a lookup only within its type.
  const meaningOf = (code: Json | undefined) =>
    recordsOf(state, 'lookups').find(
      ({ LookupType, LookupCode }) => LookupType === 'CALL_OUTCOME' && LookupCode === code,
    )?.Meaning;
  return recordsOf(state, 'interactions')
    .filter((interaction) => String(interaction[conversationLink]) === id)
    .map((interaction) => {
      const { InteractionId, StartTime, Subject } = interaction;
      // Notes and outcome of a call are in a separate record. An interaction without one still
      // gets an entry, from which `toItem` omits the missing notes.
      const wrapUp = recordsOf(state, 'wrapUps').find((each) => each.InteractionId === InteractionId);
      const common = ['ChannelTypeCd', 'DirectionCd', 'ContactPartyUniqueName', 'AccountPartyUniqueName'];
      return {
        kind: 'Interaction',
        id: String(InteractionId),
        puid: String(InteractionId),
        ...happenedAt(StartTime),
        attributes: [
          ...common.map((name) => textAttribute(name, interaction[name])),
          textAttribute('Description', Subject),
          textAttribute('OwnerResourcePartyUniqueName', interaction.OwnerResourcePartyUniqueName),
          textAttribute('ResolutionCdMeaning', meaningOf(wrapUp?.ResolutionCd)),
          ['StartTime', 'Start', 'valueDateTime', StartTime],
          ['CallNotes', 'Notes', 'valueClob', wrapUp?.CallNotes],
        ],
      };
    });
}

/**
 * Uses null for missing values because JSON would drop undefined members.
 */
const toRecipient = ({ RecipientTypeCd, FreeFormAddress }: JsonObject): JsonObject => ({
  recipientTypeCd: RecipientTypeCd ?? null,
  freeFormAddress: FreeFormAddress ?? null,
});

/** Returns one entry for each conversation, with its last message. */
function findEmails(state: State, { kind, conversationLink, id, record }: Subject): readonly Entry[] {
  // Received emails contain only the name of their sender.
  const isSender = ({ MessageTypeCd, SenderPartyName, AccountPartyId = null }: JsonObject) =>
    MessageTypeCd === 'CRV_WQP_INBOUND' &&
    SenderPartyName === record.ContactName &&
    (AccountPartyId === null || AccountPartyId === record.AccountPartyId);
  // Contacts are matched by the people in a message, so their `conversationLink` isn't used here.
  // Other records are matched by the attribute that `conversationLink` names.
  const isAbout = (message: JsonObject) =>
    kind === 'Contact'
      ? isSender(message) || objectsOf(message.recipients).some(({ PartyId }) => String(PartyId) === id)
      : String(message[conversationLink]) === id;
  const conversations = new Map<Json | undefined, JsonObject[]>();
  for (const message of recordsOf(state, 'conversationMessages')) {
    // A message outside a conversation forms its own group under its MessageId. Otherwise, all
    // such messages would end up in one entry.
    const conversation = message.ConversationId ?? message.MessageId;
    conversations.set(conversation, [...(conversations.get(conversation) ?? []), message]);
  }
  return [...conversations].flatMap(([conversation, messages]): readonly Entry[] => {
    // Puts the latest message first by comparing dates as text, which follows time only while they
    // share one format. A missing date becomes "undefined", which sorts after digits, so a message
    // without SentDate counts as the latest.
    const [last] = messages.toSorted((one, other) => String(other.SentDate).localeCompare(String(one.SentDate)));
    // One message about the record is enough to include the conversation. The entry shows the last
    // message even if that one doesn't concern the record, such as a colleague's later reply.
    // Groups are never empty, so the check of `last` only satisfies the type.
    if (!last || !messages.some(isAbout)) return [];
    // Counts the whole conversation, not just the messages about this record.
    const count = messages.length;
    return [
      {
        kind: 'ConversationMessage',
        id: String(last.MessageId),
        puid: String(last.MessageNumber),
        ...happenedAt(last.SentDate ?? last.CreationDate),
        context: { parentId: conversation ?? null, totalCount: count },
        attributes: [
          textAttribute('MessageTitle', last.MessageTitle),
          ...(count > 1 ? [textAttribute('MessageCount', String(count))] : []),
          ['MessageSendDate', 'Sent', 'valueDateTime', last.SentDate],
          ['MessageContent', 'Message', 'valueClob', decode(last.MessageContent)],
          textAttribute('SenderPartyName', last.SenderPartyName),
          textAttribute('ProcessingAPPCd', 'MANUAL'),
          ['Recipients', 'To', 'valueRecipientArray', objectsOf(last.recipients).map(toRecipient)],
        ],
      },
    ];
  });
}

function findChanges(state: State, { kind, id, record }: Subject): readonly Entry[] {
  // These entries carry the ID of the record itself, so several entries of a feed can have the
  // same ID.
  const common = { kind, id, attributes: [] };
  // Every record gets an entry for its creation, but only accounts have recorded changes.
  const changes = kind === 'Account' ? recordsOf(state, 'accountChanges') : [];
  return [
    { ...common, ...happenedAt(record.CreationDate), summary: `${kind} created` },
    ...changes
      .filter(({ AccountId }) => String(AccountId) === id)
      .map(({ AuthorName, NextStep, CreationDate }) => ({
        ...common,
        ...happenedAt(CreationDate),
        summary: `${AuthorName} updated ${record.OrganizationName}`,
        changes: { 'Next step': String(NextStep) },
      })),
  ];
}

/**
 * This order shows only among entries with the same moment, because the later sort is stable.
 */
export const findEntries = (state: State, subject: Subject, now: number): readonly Entry[] => [
  ...findActivities(state, subject, now),
  ...findNotes(subject),
  ...findInteractions(state, subject),
  ...findEmails(state, subject),
  ...findChanges(state, subject),
];

/** Converts an entry to the format of the service. */
export function toItem({ kind, id, puid, published, summary, attributes, changes = {}, context }: Entry): JsonObject {
  // Leaves out attributes with falsy values: undefined, null and empty text, but also 0 and false.
  // Objects and arrays are passed on as they are, even an empty list of recipients. Other values
  // become text, such as 5 to "5".
  const payloadAttributes = attributes.flatMap(([name, label, valueMember, value]) =>
    value ? { name, label, [valueMember]: isJsonObject(value) || Array.isArray(value) ? value : String(value) } : [],
  );
  const changedAttributes = Object.entries(changes).map(([label, valueString]) => ({ label, valueString }));
  return {
    object: { type: kind, id, ...(puid && { puid }), payloadAttributes, changedAttributes },
    published,
    ...(summary && { summary }),
    ...(context && { 'vtlx:extracontext': context }),
  };
}
