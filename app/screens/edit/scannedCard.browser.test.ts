/*
 * Creates records from photos of business cards through `findSubject`, and checks the values, the
 * messages and the way back. Two of the tests supply the recognized text with the photo, and the
 * last one gives only a path. Each test has its own visit, whose end also releases a scan that is
 * still waiting.
 */
import type { Photo } from 'platform';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import { createNavigationTracker } from '../../navigation/navigationTracker.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { VkRouter } from '../../shell/router.ts';
import { CardProgress } from './cardProgress.ts';
import { findSubject } from './subject.ts';

useOfflineApp();
let visit: ScreenVisit;

beforeEach(() => {
  createNavigationTracker();
  visit = new ScreenVisit('edit-1');
});

afterEach(() => {
  // Ending the visit twice, as some tests do, has to be harmless.
  visit.end();
  vi.restoreAllMocks();
});

const recognizedText = 'Ann Byrne\nBuyer\nHarbour Ice\nTel +353 21 427 1234\nann.byrne@harbourice.ie';

const scan = (objectName: string, url: Photo) =>
  findSubject(visit, { objectName, type: 'create', contextParams: { businessCard: true, photoTaken: true, url } });

const getMessages = () => PageMessages.getInstance().shown.value.map(({ message }) => message);

// The lead's phone number is split: '+353 21 427 1234' becomes the country code '353' and the
// number '214271234'.
it.each([
  [
    'contacts',
    { PersonFirstName: 'Ann', PersonLastName: 'Byrne', JobTitle: 'Buyer', EmailAddress: 'ann.byrne@harbourice.ie' },
  ],
  [
    'leads',
    {
      Name: 'Ann Byrne, Harbour Ice',
      CustomerPartyName: 'Harbour Ice',
      PrimaryContactPartyName: 'Ann Byrne',
      PrimaryContactPhoneCountryCode: '353',
      PrimaryContactPhoneNumber: '214271234',
      PrimaryContactEmailAddress: 'ann.byrne@harbourice.ie',
    },
  ],
])('fills in new %s from a business card', async (objectName, values) => {
  const subject = await scan(objectName, { path: '', recognizedText });
  expect(subject?.row.currentValues).toMatchObject(values);
  expect(getMessages()).toEqual([expect.stringMatching(/^Found on the card: .*Name.*Check the/i)]);
});

it("closes the form once, and explains why, when a card can't be read", async () => {
  // Replaces the real navigation, so that the form isn't left and the calls can be counted.
  const goBack = vi.spyOn(VkRouter.getInstance(), 'goBack').mockResolvedValue(true);
  const progress = new CardProgress();
  progress.follow(visit);
  // The brightness of -0.5 is what makes this photo too dark, as the text itself is the readable
  // one from above.
  const subject = scan('leads', { path: '', recognizedText, exif: { BrightnessValue: '-0.5' } });
  await vi.waitFor(() => expect(getMessages()).toEqual([expect.stringMatching(/too dark.*enter the lead yourself/)]));
  expect(progress.isRunning.value).toBe(false);
  // After a failure, `readCard` stays pending until the visit ends. Awaiting the subject before
  // this line would never finish.
  visit.end();
  expect(await subject).toBeUndefined();
  expect(goBack).toHaveBeenCalledOnce();
});

it('stops scanning without a message when the user leaves', async () => {
  const subject = scan('contacts', { path: 'file:///temp/card.png' });
  // The visit is over before the scan can fail, so `readCard` returns undefined without going back
  // or showing a message.
  visit.end();
  expect(await subject).toBeUndefined();
  expect(getMessages()).toEqual([]);
});
