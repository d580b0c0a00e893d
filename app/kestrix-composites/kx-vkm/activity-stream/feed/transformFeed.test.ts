/*
 * Checks the conversion of raw feed items into panel fields and links, and the text that says when
 * a pending activity is due. Each item passes through the real transformation, so the tests also
 * cover the readers and formatters behind it. The expected texts depend on a clock that stands at
 * 9:00 on 10 March 2026, and on the user's time format.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../../../common/offlineApp.testing.ts';
import { describePendingTime } from './activityTime.ts';
import { transformFeedApiResponse } from './transformFeed.ts';

useOfflineApp();

beforeEach(async () => {
  // The 24-hour format is what makes the expected times read "16:42" and "09:30".
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', TimeFormat: 'HH:mm' });
  // Months count from 0, so 2 is March. Only `Date` is replaced; timers keep running as usual.
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 9), toFake: ['Date'] });
  // Vitest calls the returned function after each test, which restores the real clock.
  return () => vi.useRealTimers();
});

/**
 * The key is a number and "contacts" isn't among the resources. The test of the links relies on
 * both.
 */
const host = {
  objectName: 'leads',
  name: 'Blast chiller',
  key: 7,
  activeResources: ['accounts', 'tasks', 'leads', 'callReports'],
};

/** Creates a feed item. Attributes are given as `name: text` or as `name: [kind of value, value]`. */
function makeItem(type: string, attributes: object = {}, itemMembers: object = {}, object: object = {}) {
  // A plain text becomes a "valueString", the kind that `Payload.read` uses by default. Other
  // kinds must be named, as in `['valueDate', '2026-03-11']`.
  const payloadAttributes = Object.entries(attributes).map(([name, value]) =>
    Array.isArray(value) ? { name, [value[0]]: value[1] } : { name, valueString: value },
  );
  // The spreads come last, so a test can replace the id or the time of publication. The default
  // time is the day before the fixed date, hence "Yesterday 16:42".
  return { object: { type, id: 1, payloadAttributes, ...object }, published: '2026-03-09T16:42:00', ...itemMembers };
}

/**
 * Undefined if the item was skipped, since the result is then an empty list.
 */
const getPanelFields = (item: object) => transformFeedApiResponse([item], host)[0]?.activityPanelFields;

const fromSource = (SourceCd: string) => ({ 'vtlx:extracontext': { SourceCd } });
const outbound = { DirectionCd: 'CRV_WQP_OUTBOUND', OwnerResourcePartyUniqueName: 'Niamh' };
const inbound = { DirectionCd: 'CRV_WQP_INBOUND', OwnerResourcePartyUniqueName: 'Niamh' };

test.each<[name: string, item: object, title: string, subtitle: string, icon: string]>([
  [
    'an email without a subject',
    makeItem('ConversationMessage', { MessageCount: '3' }),
    '(no subject) (3)',
    '',
    'email',
  ],
  ['a task', makeItem('Task', { Subject: 'Call', OwnerName: 'Niamh' }), 'Call', 'Owner: Niamh', 'task'],
  [
    'an outbound chat without an outcome',
    makeItem('Interaction', { ...outbound, ChannelTypeCd: 'CRV_WQP_CHAT', ContactPartyName: 'Aoife' }),
    'Aoife',
    'Outbound chat by Niamh',
    'chat',
  ],
  [
    'an inbound call from an unknown person, named after the lead',
    makeItem('Interaction', { ...inbound, ChannelTypeCd: 'CRV_NEW' }),
    'Blast chiller',
    'Inbound call to Niamh | Outcome: ',
    'call_incoming',
  ],
  [
    'a web conference',
    makeItem('Interaction', {
      ...outbound,
      ChannelTypeCd: 'CRV_WQP_WEB_CONFERENCE',
      ChannelDisplayName: 'Video',
      Description: 'Kick-off',
      ResolutionCdMeaning: 'Reached',
    }),
    'Kick-off',
    'Video hosted by Niamh | Outcome: Reached',
    'zoom',
  ],
  [
    'an interaction without a direction',
    makeItem('Interaction', { AccountPartyUniqueName: 'Creamery' }),
    'Creamery',
    '',
    '',
  ],
  [
    'a visit to the website',
    makeItem('Interaction', { Description: 'x', ContactPartyUniqueName: 'Aoife' }, fromSource('CRV_WQP_WEB_VISIT')),
    '',
    'Aoife',
    'domain',
  ],
  ['an unknown type', makeItem('Survey'), '', '', ''],
])('shows %s', (_, item, feedItemTitle, feedItemSubtitle, feedItemIcon) => {
  // Other fields are ignored here. None of these items sets a timestamp of its own, so all of them
  // show the time of publication.
  expect(getPanelFields(item)).toMatchObject({
    feedItemTitle,
    feedItemSubtitle,
    feedItemIcon,
    feedItemTimestamp: 'Yesterday 16:42',
  });
});

// Covers plain text as well as markup. A lone "-" on the first line is too short for a title, so
// the whole note is kept. Text that merely looks like a tag, such as "<ok>", must survive, and
// "&amp;lt;" must be decoded only once, to "&lt;".
test.each([
  ['\n First line\nSecond', 'First line'],
  ['-\nBoth stay', '-\nBoth stay'],
  ['<p>Two&nbsp;words</p>', 'Two words'],
  ['<p>First line</p><p>Second</p>', 'First line'],
  ['<div>A long\n line</div><div>Second</div>', 'A long line'],
  ['First line<br>Second', 'First line'],
  ['First &lt;line&gt;<div>Second</div>', 'First <line>'],
  ['<b>First line</b> <ul><li>Second</li></ul>', 'First line'],
  ['They said <ok>, <b>at last</b>\nSecond', 'They said <ok>, at last'],
  ['Q&amp;A &lt;soon&gt; &amp;lt;', 'Q&A <soon> &lt;'],
])('the note %j gets the title %j', (text, title) => {
  expect(getPanelFields(makeItem('Note', { NoteTxt: ['valueClob', text] }))?.feedItemTitle).toBe(title);
});

test('an update lists the changed attributes that can be shown', () => {
  // The empty localized value is passed over in favour of "Send quote". A 0 counts as no value, so
  // "Staff" has nothing after its colon. A `show` of null hides an attribute, whereas a missing
  // `show` doesn't.
  const changedAttributes = [
    { label: 'Next step', localizedValue: '', valueString: 'Send quote' },
    { label: 'Staff', valueLong: 0 },
    { label: 'Secret', valueString: 'x', show: null },
    { label: '@context', valueString: 'x' },
  ];
  const shown = getPanelFields(makeItem('Account', {}, { summary: 'Niamh updated it' }, { changedAttributes }));
  expect(shown).toMatchObject({
    feedItemTitle: 'Niamh updated it',
    feedItemUpdates: ['Next step: Send quote', 'Staff: '],
  });
});

test('links to other records if the app shows their type, and skips unreadable items', () => {
  const items = [
    makeItem('Task'),
    makeItem('Contact'),
    { published: 'x' },
    null,
    makeItem('Lead', {}, {}, { id: '7' }),
    makeItem('Appointment', { ActivityFunctionCode: 'CALLREPORT' }),
  ];
  // Four links remain of six items, because null and the item without an object are dropped. The
  // contact isn't drillable as its type isn't active, and the lead isn't because its id "7" is the
  // host's key 7. The appointment with the code of a logged visit links to "callReports".
  expect(transformFeedApiResponse(items, host).map(({ navigationInfo }) => navigationInfo)).toEqual([
    { entityName: 'tasks', props: { key: 1 }, isDrillable: true },
    { entityName: 'contacts', props: { key: 1 }, isDrillable: false },
    { entityName: 'leads', props: { key: '7' }, isDrillable: false },
    { entityName: 'callReports', props: { key: 1 }, isDrillable: true },
  ]);
});

test('reads an email’s recipients, and whether its conversation has other messages', () => {
  // The first and third person share a type, which shows that addresses of one type are joined in
  // their original order.
  const people = ['CRV_WQP_TO', 'CRV_WQP_CC', 'CRV_WQP_TO'].map((recipientTypeCd, index) => ({
    recipientTypeCd,
    freeFormAddress: `${index}@a.example`,
  }));
  const attributes = { Recipients: ['valueRecipientArray', people], ProcessingAPPCd: 'OUTLOOK' };
  // The total includes the email itself, so 2 means one other message and 1 means none.
  const mail = (totalCount: number) =>
    getPanelFields(makeItem('ConversationMessage', attributes, { 'vtlx:extracontext': { parentId: 5, totalCount } }));
  expect(mail(2)).toMatchObject({
    feedItemEnableMessageEdit: false,
    feedItemEmailDetails: {
      parentId: '5',
      hasThread: true,
      email: { messageId: '1', recipients: '0@a.example,2@a.example', recipientsCc: '1@a.example', recipientsBcc: '' },
    },
  });
  expect(mail(1)?.feedItemEmailDetails?.hasThread).toBe(false);
});

// With the clock at 9:00, an appointment at 09:30 is still to start, while one at 08:30 shows just
// its time. The one from midnight to 23:59:59 is treated as a whole day, so no hour follows
// "tomorrow". The task without a date must not show its time of publication, which could pass for
// a deadline.
test.each([
  [makeItem('Task', { DueDate: ['valueDate', '2026-03-11'] }), 'Due tomorrow'],
  [makeItem('Task', { DueDate: ['valueDate', '2026-02-01'] }), 'Due Feb 1'],
  [makeItem('Appointment', { ActivityStartDate: ['valueDateTime', '2026-03-10T09:30:00'] }), 'Starts today 09:30'],
  [makeItem('Appointment', { ActivityStartDate: ['valueDateTime', '2026-03-10T08:30:00'] }), 'Today 08:30'],
  [
    makeItem('Appointment', {
      ActivityStartDate: ['valueDateTime', '2026-03-11T00:00:00+00:00'],
      ActivityEndDate: ['valueDateTime', '2026-03-11T23:59:59+00:00'],
    }),
    'Starts tomorrow',
  ],
  [makeItem('Task'), 'No due date'],
])('a pending activity says when it is due or starts: %#', (item, time) => {
  const fields = getPanelFields(item);
  expect(fields && describePendingTime(fields)).toBe(time);
});
