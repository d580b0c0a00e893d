/*
 * Checks suggestions from the server's data to the finished cards. Titles and reasons are tested
 * directly, then both populate functions fill an observable list whose texts and keys are
 * compared. The remaining tests cover the company news and the messages that tell the assistant
 * how its forms ended. Those messages go through the application cache, so the order of the calls
 * within these tests matters.
 */
import { observableArray, unwrap } from 'kxs/kxobservable';
import { beforeEach, expect, it } from 'vitest';
import { model, services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { getSalesSuggestionsTemplate } from '../../layout/viewConstructor.ts';
import { ApplicationCacheService } from '../../shell/applicationCacheService.ts';
import { encodeBase64 } from '../../shell/formatting/base64.ts';
import { VkRouter } from '../../shell/router.ts';
import { shapeLumafactData } from '../companyNews.ts';
import { discardPreparedRecord, setMessageToBot, trackAssistantForm } from './assistantHandover.ts';
import { populateRecommendationIntoListTemplate, type Recommendation } from './recommendations.ts';
import { populateSalesSuggestionsIntoListTemplate } from './salesSuggestions.ts';
import type { SuggestionCard } from './suggestionCards.ts';
import { getSuggestionCardTitle, getSuggestionReason, type Suggestion } from './suggestionTexts.ts';

useOfflineApp();

beforeEach(() => {
  // This is the party id of the assignee "Me" in `contacts`, there as a number and here as a
  // string. The expected titles must therefore never contain "Me".
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', PartyId: '7' });
});
const subjects = (items: readonly SuggestionCard[]) => items.map(({ primaryItem }) => unwrap(primaryItem?.value));

/**
 * Without names the count is 0 and the user is the sole assignee, which leaves no participants at
 * all.
 */
const contacts = (...names: readonly string[]) => ({
  ActivityContact: { count: names.length, items: names.map((ContactName) => ({ ContactName })) },
  ActivityAssignee: { items: [{ AssigneeId: 7, AssigneeName: 'Me' }] },
});
/**
 * Uses the resource "activities", so the type has to come from the alias. Undefined data is left
 * out, as in a suggestion sent without values.
 */
const activity = (
  alias: string,
  userActionData: Suggestion['userActionData'],
  otherProperties: Suggestion = {},
): Suggestion => ({
  resource: 'activities',
  alias,
  ...(userActionData && { userActionData }),
  ...otherProperties,
});
const link = { type: 'update', subtype: 'contact_association' };

// Among the cases, an account name replaces the participants of an appointment, a subject replaces
// those of a task, and an empty `followUp` object still makes a follow-up. A lead that isn't about
// linking a contact has no message, and neither has a suggestion without data.
it.each<[Suggestion, string]>([
  [activity('appointments', contacts('Ada', 'Bo')), 'Schedule an appointment with Ada and Bo'],
  [activity('appointments', contacts('Ada', 'Bo', 'Cy')), 'Schedule an appointment with Ada, Bo and Cy'],
  [activity('appointments', { ...contacts('Ada'), AccountName: 'Acme' }), 'Schedule an appointment with Acme'],
  [activity('appointments', contacts()), 'Schedule an appointment'],
  [activity('tasks', { ...contacts('Ada'), Subject: 'Send the quote' }), 'Send the quote'],
  [activity('tasks', contacts('Ada'), { userActionAdditionalData: { followUp: {} } }), 'Schedule a follow-up with Ada'],
  [{ resource: 'contacts', userAction: { type: 'create' }, userActionData: { LastName: 'Bo' } }, 'Add Bo as a contact'],
  [{ resource: 'contacts', userAction: link, userActionData: { ContactName: 'Bo' } }, 'Link a contact: Bo'],
  [{ resource: 'leads', userActionData: { Name: 'Freezer' } }, ''],
  [activity('appointments', undefined), ''],
])('describes a suggestion in one line (%#)', (suggestion, title) => {
  expect(getSuggestionCardTitle(suggestion)).toBe(title);
});

// The first case has all three parts and uses the full sentence. The second has no noun for
// accounts and no trigger, so the subject stands alone.
it.each([
  [
    { resource: 'callReports', subject: 'Visit', textTrigger: 'asked for a date' },
    'Call report “Visit”: asked for a date',
  ],
  [{ resource: 'accounts', subject: 'Acme' }, 'Acme'],
  [undefined, ''],
])('gives the reason for a suggestion (%#)', (explainability, reason) => {
  expect(getSuggestionReason({ userActionAdditionalData: { ...(explainability && { explainability }) } })).toBe(reason);
});

it('shows open suggestions, but no dismissed or invalid ones', async () => {
  // The suggestion is stored as Base64 of its JSON, the form that `parseSuggestion` has to decode.
  const makeSuggestion = (Subject: string, RecipientResponseCode = 'NEW') =>
    sampleRecord('contacts', {
      RecipientResponseCode,
      Suggestion: encodeBase64(JSON.stringify(activity('tasks', { Subject }))),
    });
  // Its response code is open, so it passes the filter and fails only when it is read. It stands
  // before "C" to show that later rows survive the failure.
  const broken = await sampleRecord('contacts', { RecipientResponseCode: 'NEW', Suggestion: '{' });
  const items = observableArray<SuggestionCard>();
  const rows = [
    await makeSuggestion('A', 'DISMISSED'),
    await makeSuggestion('B'),
    broken,
    await makeSuggestion('C', 'VIEWED'),
  ];
  populateSalesSuggestionsIntoListTemplate(rows, getSalesSuggestionsTemplate(), items);
  expect(subjects(items.value)).toEqual(['B', 'C']);
  // The first card belongs to the second row, because the dismissed one before it is filtered out.
  // The key has to hold the row itself along with the resource.
  expect(items.value[0]?.itemKey.value).toMatchObject({ userActionResource: 'tasks', suggestionRow: rows[1] });
});

it('adds recommendations in their order, without duplicates', () => {
  // Ids 2 and 3 are left out because of their subtype and their object type. Ids 1 and 4 are
  // listed against their positions, so the expected order proves the sorting.
  const answers: readonly Recommendation[] = [
    { RecommendationSourceId: 1, RecommendationText: 'Second', RecommendationDetail: 'Because', Position: 2 },
    { RecommendationSourceId: 2, RecommendationText: 'Nobody', RecommendationSourceSubType: 'CONTACT_RECOMMENDATION' },
    { RecommendationSourceId: 3, RecommendationSourceType: 'NEXT_BEST_ACTION', ObjectType: 'leads' },
    {
      RecommendationSourceId: 4,
      RecommendationSourceType: 'SALES_SUGGESTIONS',
      RecommendationText: 'First',
      RecommendedAction: '[{"Resource":"activities","ResourceAlias":"appointments"}]',
      RecommendationActOnData: '{"AccountName":"Acme","AccountId":300100000000000123}',
      RecommendationExplainability: '{"resource":"tasks","subject":"Call","textTrigger":"asked for a date"}',
      Position: 1,
    },
  ];
  const items = observableArray<SuggestionCard>();
  // The second round finds ids 1 and 4 in the list and must add nothing.
  for (let round = 0; round < 2; round++) {
    populateRecommendationIntoListTemplate(answers, getSalesSuggestionsTemplate(), items);
  }
  expect(subjects(items.value)).toEqual(['First', 'Second']);
  // The first reason is built from the explanation, whose resource is "tasks" although the action
  // creates an appointment. The second is the plain detail text.
  expect(items.value.map(({ secondaryItem }) => unwrap(secondaryItem?.value))).toEqual([
    'Task “Call”: asked for a date',
    'Because',
  ]);
  // The account id exceeds the largest integer that a JavaScript number holds exactly,
  // 9007199254740991, so it has to arrive as a string with all its digits. The subject comes from
  // the text trigger.
  expect(items.value[0]?.itemKey.value).toMatchObject({
    userActionResource: 'appointments',
    userActionData: { AccountName: 'Acme', AccountId: '300100000000000123', Subject: 'asked for a date' },
  });
});

it('following a recommendation fills in only the values that it contains', () => {
  // The first answer has no detail, which must give an empty description rather than null. The
  // second has no explanation, so nothing may overwrite the subject and description that it brings
  // along.
  const answers: readonly Recommendation[] = [
    { RecommendationSourceId: 1, RecommendationText: 'Call', RecommendationDetail: null },
    {
      RecommendationSourceId: 2,
      RecommendationSourceType: 'SALES_SUGGESTIONS',
      RecommendationActOnData: '{"Subject":"Send the quote","ActivityDescription":"QQ=="}',
      RecommendationExplainability: null,
    },
  ];
  const items = observableArray<SuggestionCard>();
  populateRecommendationIntoListTemplate(answers, getSalesSuggestionsTemplate(), items);
  expect(items.value.map(({ itemKey }) => itemKey.value.userActionData)).toEqual([
    { Subject: 'Call', ActivityDescription: '' },
    { Subject: 'Send the quote', ActivityDescription: 'QQ==' },
  ]);
});

it('picks the news from the data about a company', () => {
  const source = { id: 5, object_type: 'news', source: 'Daily' };
  // Just the first entry counts as news: the second has a source of another type and the third has
  // no sources. The date far in the future keeps the result independent of the clock, and must
  // give 0 days instead of a negative number.
  const entries = [
    { sources: [source], title: 'New plant', url: 'https://example.com', date: '2999-01-01' },
    { sources: [{ ...source, object_type: 'job' }], title: 'Wanted' },
    { title: 'Rumour' },
  ];
  expect(shapeLumafactData({ entries })).toEqual([
    expect.objectContaining({ signalId: 5, title: 'New plant', source: 'Daily', daysAgo: 0 }),
  ]);
});

it.each([
  ['create', true, 'create_save'],
  ['create', false, 'create_back'],
  ['edit', true, 'edit_save'],
  ['edit', false, 'edit_back'],
])('notifies the assistant of the outcome of its "%s" form (saved: %s)', async (type, isSaved, messageType) => {
  const cache = ApplicationCacheService.getInstance();
  const row = await sampleRecord('contacts', {});
  cache.set('bot_navigation_type', { type, rows: new model.CollectionOfRows() });
  // This is the first form tracked after the navigation entry is stored, so it counts as the
  // assistant's. Forms tracked later must not take its place.
  trackAssistantForm('edit-1');
  // In the meantime, the user has created their own record.
  trackAssistantForm('edit-2');
  // Saving the user's own record must not be reported as the outcome of the assistant's form.
  setMessageToBot(true, await sampleRecord('accounts', {}), 'edit-2');
  expect(cache.contains('bot_issue_message')).toBe(false);
  setMessageToBot(isSaved, row, 'edit-1');
  // Reading also removes the message, so the last check can tell whether the repeated call stores
  // another one. The record is passed in both cases but may be returned only if it was saved.
  expect(cache.getAndDelete('bot_issue_message')).toMatchObject({
    type,
    messageType,
    rows: { rows: isSaved ? [row] : [] },
  });
  // The outcome is reported once; a second call for the same form has to stay silent.
  setMessageToBot(isSaved, row, 'edit-1');
  expect(cache.contains('bot_issue_message')).toBe(false);
});

it('returns no record to the assistant if the user has discarded the changes in its form', async () => {
  const cache = ApplicationCacheService.getInstance();
  cache.set('bot_navigation_type', { type: 'create', rows: new model.CollectionOfRows() });
  // Tracked under the current state because the call of `setMessageToBot` below names no form.
  trackAssistantForm(VkRouter.getInstance().getCurrentStateId());
  discardPreparedRecord();
  setMessageToBot(false);
  // Compares the whole message, so a leftover list of rows would fail the test.
  expect(cache.getAndDelete('bot_issue_message')).toEqual({ type: 'create', messageType: 'create_back' });
});
