/*
 * Tests uploads, location sharing, speech input and the initial messages against a tab from
 * `openTab`. Each test hands the tab to the code under test, then compares the recorded window
 * calls and the data that reached the simulated server. `take` empties the record, so each
 * comparison covers only the calls since the previous one.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { createTestRecognition } from '../core/recognition.testing.ts';
import type { UploadedFile } from '../core/services.ts';
import { englishStrings } from '../sdk/strings.ts';
import { InitialMessages } from './initialMessages.ts';
import { shareLocation } from './shareLocation.ts';
import { SpeechInput } from './speechInput.ts';
import { closeTabs, openTab } from './tab.testing.ts';
import { Uploads } from './uploads.ts';

afterEach(closeTabs);
// The speech test installs fake timers, which would otherwise stay in force for later tests.
afterEach(() => void vi.useRealTimers());

const fileOf = (size: number) => new File([new Uint8Array(size)], 'plan.pdf');
const uploadedFile: UploadedFile = { type: 'application/pdf', url: 'https://assistant.test/1' };

// Each row holds a name, a file size, the service's answer and the expected description, which is
// undefined for success. The limit is 1536 bytes, so the first two rows lie on either side of it.
it.each<[string, number, () => Promise<UploadedFile>, string | undefined]>([
  ['a file', 1536, async () => uploadedFile, undefined],
  ['a file that is too large', 1537, async () => uploadedFile, 'File size should not be more than 0.001MB.'],
  ['an empty file', 0, async () => uploadedFile, "Files of size zero bytes can't be uploaded."],
  ['a file that the server refuses', 1, () => Promise.reject(new Error('UploadBadFile')), 'Unsupported file type.'],
])('shows the start and the outcome of uploading %s', async (_, size, upload, description) => {
  const uploads = { setAddress: vi.fn(), upload: vi.fn(upload) };
  const { take, messages, ...tab } = await openTab({}, { uploads });
  // Holds the sent message after a success and the error's text after a failure.
  const failure = await new Uploads(tab).upload(fileOf(size), 1536).catch((error: Error) => error.message);
  const error = description && [{ title: 'plan.pdf - Upload Failed.', description }];
  expect(take()).toEqual([
    ['showUpload', 'upload-1', 'plan.pdf'],
    ['endUpload', 'upload-1', ...(error || [])],
  ]);
  expect(messages).toEqual(description ? [] : ['sent attachment']);
  if (!description)
    expect(failure).toMatchObject({ messagePayload: { attachment: { ...uploadedFile, type: 'file' } } });
  // Files with a wrong size never reach the service. The refused file has a valid size, so the
  // service is called once.
  expect(uploads.upload).toHaveBeenCalledTimes(size === 0 || size > 1536 ? 0 : 1);
});

it('reports an upload as failed when the connection breaks', async () => {
  // This upload never settles, so only the loss of the connection can end it.
  const { take, ...tab } = await openTab({}, { uploads: { setAddress: vi.fn(), upload: () => new Promise(() => {}) } });
  void new Uploads(tab).upload(fileOf(1));
  tab.phone.sockets.cut();
  // Nothing is awaited after the cut, so the failure has to be reported synchronously.
  expect(take().at(-1)).toEqual(['endUpload', 'upload-1', { title: 'plan.pdf - Upload Failed.', description: '' }]);
});

it("sends the user's location, or shows why it isn't available", async () => {
  const { take, ...tab } = await openTab();
  // The phone has no position yet, and the lookup fails with a reason that has no notice of its
  // own.
  await shareLocation(tab);
  expect(take()).toEqual([
    ['setLocating', true],
    ['showNotice', englishStrings.requestLocationDeniedPermission],
    ['setLocating', false],
  ]);
  tab.phone.geolocation.moveTo(48.1, 11.6);
  await shareLocation(tab);
  // The array must match in length too, which proves that the first attempt sent nothing.
  expect(tab.sent).toMatchObject([{ messagePayload: { location: { latitude: 48.1, longitude: 11.6 } } }]);
});

it.each([true, false])(
  'adds recognized speech to the typed text, and sends it automatically if enabled: %s',
  async (enableSpeechAutoSend) => {
    vi.useFakeTimers();
    const { recognition, emitResult } = createTestRecognition();
    const { take, ...tab } = await openTab({ enableSpeech: true, enableSpeechAutoSend }, { recognition });
    const input = new SpeechInput(tab);
    input.write('Please ');
    await input.toggle(true);
    // Partial text is shown but not kept. The final text is therefore added to "Please" and not to
    // "Please Show".
    emitResult({ type: 'partial', text: 'Show', requestId: 'r1' });
    emitResult({ type: 'final', text: 'Show leads', requestId: 'r1' });
    expect(take()).toEqual([
      ['setRecording', true],
      ['setRecognizedText', 'Please Show'],
      ['setRecognizedText', 'Please Show leads'],
      ['setRecording', false],
    ]);
    // Even with automatic sending, nothing leaves before the reading time of 200 ms has passed.
    expect(tab.sent).toEqual([]);
    await vi.advanceTimersByTimeAsync(200);
    // The edited text still contains "show leads" if case is ignored, so the message keeps the id
    // of the recording.
    if (!enableSpeechAutoSend) await input.send('Please show leads now');
    const text = enableSpeechAutoSend ? 'Please Show leads' : 'Please show leads now';
    expect(tab.sent).toMatchObject([{ messagePayload: { text }, sdkMetadata: { speechId: 'r1' } }]);
  },
);

it('uses the selected language in all tabs', async () => {
  const multiLangChat = { supportedLangs: [{ lang: 'EN' }, { lang: 'fr' }] };
  const settings = {
    channelId: 'languages',
    multiLangChat,
    i18n: { FR: { send: 'Envoyer' } },
    initUserHiddenMessage: 'Hi',
  };
  // Both tabs use the same `channelId`, which lets the choice made in one reach the other.
  const [first, second] = [await openTab(settings), await openTab(settings)];
  const initial = new InitialMessages(first);
  await initial.send();
  await initial.send();
  const detected = { profile: { languageTag: null, locale: null } };
  // Two languages are offered and none is preferred, so automatic detection is selected. The
  // second `send` selects it again, as for a new connection, but doesn't repeat the hidden
  // message.
  expect(first.sent).toMatchObject([detected, { messagePayload: { text: 'Hi' } }, detected]);

  first.conversation.selectLanguage('FR');
  expect(first.sent.at(-1)).toMatchObject({ profile: { languageTag: 'fr' } });
  expect([first.language.preferred, first.language.strings.send]).toEqual(['fr', 'Envoyer']);
  // The other tab is informed asynchronously, so its calls are polled until the new strings
  // arrive.
  await expect.poll(() => second.take().at(-1)).toEqual(['setStrings', first.language.strings, 'fr']);
  // The second tab adopts the language without sending it to the server again.
  expect(second.sent).toEqual([]);
});
