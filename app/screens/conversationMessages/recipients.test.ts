/*
 * Tests how likely recipients are merged, how a message's recipient items become form fields and
 * back, and how a conversation gets references to records. The latter two change sample records
 * and then compare their child items.
 */
import { expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { addReferences, findReferences } from '../../records/conversationUtils.ts';
import { itemsOf } from '../../templates/record.ts';
import { addRecipient, type Recipient, readRecipients, writeRecipients } from './recipients.ts';

useOfflineApp();

const ann: Recipient = { EmailAddress: 'ann@b.test', PartyName: 'Ann', Primary: false };

test.each<[name: string, existing: Recipient, added: Recipient, isReplaced: boolean]>([
  ['replaces earlier data of the same address', ann, { ...ann, PartyName: 'Ann Byrne' }, true],
  ['ignores case when comparing addresses', ann, { ...ann, EmailAddress: 'Ann@B.test' }, true],
  ['does not replace a main contact', { ...ann, Primary: true }, { ...ann, PartyName: 'Ann Byrne' }, false],
])('%s', (_name, existing, added, isReplaced) => {
  // A second recipient makes the order visible: a replacement goes to the end, so Ann and Bob
  // become Bob and the new Ann.
  const bob = { ...ann, EmailAddress: 'bob@b.test' };
  expect(addRecipient([existing, bob], added)).toEqual(isReplaced ? [bob, added] : [existing, bob]);
});

test("keeps the items of remaining recipients, and of recipient types that the form doesn't show", async () => {
  const item = (RecipientId: number, RecipientTypeCd: string, FreeFormAddress: string) => ({
    RecipientId,
    RecipientTypeCd,
    FreeFormAddress,
  });
  const items = [
    item(1, 'CRV_WQP_TO', 'ann@b.test'),
    item(2, 'CRV_WQP_FROM', 'x@b.test'),
    item(3, 'CRV_WQP_BCC', 'c@b.test'),
    item(4, 'CRV_WQP_TO', 'bob@b.test'),
  ];
  // The record gets its own copy of the array, so that removing items from it can't shift the
  // expected ones.
  const message = await sampleRecord('conversationMessages', {
    MessageId: 7,
    recipients: { count: 4, items: [...items] },
  });
  // Sets the state that `getChanges` compares with, so it has to come before the first write.
  message.createSnapshot();
  const form = readRecipients(message.currentValues);
  expect(form).toEqual({ To: ['ann@b.test', 'bob@b.test'], BCC: ['c@b.test'] });
  // Writing back what was just read must not change the record.
  writeRecipients(message, form, [ann]);
  expect(message.getChanges()).toEqual({});
  // Bob stays in To and keeps item 4. Ann moves to CC, so item 1 goes and a new item takes her
  // name from the likely recipients. The null for BCC removes item 3, while item 2 stays because
  // the form has no field for its type.
  writeRecipients(message, { To: ['bob@b.test'], CC: ['ann@b.test'], BCC: null }, [ann]);
  expect(itemsOf(message.currentValues, 'recipients')).toMatchObject([
    items[1],
    items[3],
    { RecipientTypeCd: 'CRV_WQP_CC', FreeFormAddress: 'ann@b.test', PartyName: 'Ann' },
  ]);
});

test("adds a message's records to its conversation, unless the conversation already has a record of that type", async () => {
  // Opportunity 5 is left out because the conversation already refers to opportunity 4, and the
  // null lead gives no reference. Only account 6 is added.
  const message = { OpportunityId: 5, OpportunityNumber: '55', AccountPartyId: 6, LeadId: null };
  const stored = [{ ConversationReferenceId: 1, ObjectTypeCd: 'CRV_WQH_OPTY', ObjectId: 4 }];
  const conversation = await sampleRecord('conversations', {
    ConversationId: 1,
    conversationReferences: { items: stored },
  });
  addReferences(conversation, findReferences(message));
  expect(itemsOf(conversation.currentValues, 'conversationReferences')).toMatchObject([
    stored[0],
    { ObjectTypeCd: 'CRV_QZ_ORGANIZATION_PROFILES', ObjectId: 6 },
  ]);
});
