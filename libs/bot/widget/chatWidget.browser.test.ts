/*
 * Drives chat windows in a real browser page: user events type, click and move the focus, `answer`
 * and `sockets` play the server, and `sent` collects what the window sends. A simulated phone is
 * passed in where a test cuts the network, counts sockets or lets two windows share stored
 * history. Most effects arrive asynchronously, so the tests wait with `expect.element` and
 * `expect.poll` before the next step. Checks without a wait rely on an earlier step having
 * finished the work.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Deferred } from '../core/deferred.ts';
import { createTestRecognition } from '../core/recognition.testing.ts';
import type { UploadedFile } from '../core/services.ts';
import { closeWidgets, createWidget } from './chatWidget.testing.ts';

afterEach(closeWidgets);
// By default Vitest runs these hooks in reverse order, so spies and real timers are restored
// before `closeWidgets` runs.
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * Locators are looked up at each use, so these work for whichever window is open. This one depends
 * on the English placeholder.
 */
const input = page.getByRole('textbox', { name: 'Type a message' });
const log = page.getByRole('log');
/**
 * The exact match matters: without it, "Chat" would also match "Chat 1", the name of the button
 * with one unread message.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('the user opens the window and asks a question with the keyboard', async () => {
  const { answer, sent, widget } = await createWidget();
  const counts: number[] = [];
  widget.on('unreadCount', (count) => counts.push(count));
  await widget.connect();
  answer('Good morning');
  await expect.element(button('Chat 1')).toBeVisible();
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await expect.element(input).toHaveFocus();
  // The answer came while the window was closed, giving 1, and opening the window set the count
  // back to 0.
  await expect.poll(() => counts).toEqual([1, 0]);

  // Shift+Enter adds a line break and a plain Enter sends, so this makes one message of two lines.
  await userEvent.keyboard('Show visits{Shift>}{Enter}{/Shift}today{Enter}');
  expect(sent).toMatchObject([{ messagePayload: { text: 'Show visits\ntoday' } }]);
  await expect.element(input).toHaveValue('');
  answer({ type: 'text', text: 'Two', actions: [{ type: 'postback', label: 'Plan them', postback: { plan: 1 } }] });
  await button('Plan them').click();
  // A click on an action sends its label as the text together with its postback. The button is
  // then disabled so that it can't be used twice.
  expect(sent[1]).toMatchObject({ messagePayload: { type: 'postback', text: 'Plan them', postback: { plan: 1 } } });
  await expect.element(button('Plan them')).toBeDisabled();

  widget.closeChat();
  // The button has no number in its name now, because the answers arrived while the window was
  // open.
  await expect.element(button('Chat')).toHaveFocus();
  await expect.element(log).not.toBeInTheDocument();
});

test('unsent text stays in the input, and the window shows the state of the connection', async () => {
  // Returning undefined from `beforeSend` stops the message. The input must keep the text, or the
  // user would lose it.
  const delegate = { beforeSend: () => undefined };
  const { phone, sent, widget } = await createWidget({ delegate, showConnectionStatus: true });
  await widget.connect();
  widget.openChat();
  await expect.element(input).toHaveFocus();
  await userEvent.keyboard('Hello{Enter}');
  await expect.element(input).toHaveValue('Hello');
  expect(sent).toEqual([]);
  widget.setDelegate(undefined);
  // The text is still in the input and the delegate is gone, so pressing Enter again is enough to
  // send it.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => sent).toMatchObject([{ messagePayload: { text: 'Hello' } }]);
  phone.network.goOffline();
  await expect.element(page.getByRole('status')).toHaveTextContent('Disconnected');
  await userEvent.keyboard('Are you there?{Enter}');
  await expect.element(input).toHaveValue('Are you there?');
  await expect.element(button('Send message')).toBeDisabled();
  phone.network.goOnline();
  await expect.element(button('Send message')).toBeEnabled();
});

test('the user can try again after connecting has failed', async () => {
  const phone = new SimulatedPhone();
  const { widget } = await createWidget({}, {}, phone);
  widget.openChat();
  phone.network.goOffline();
  await expect(widget.connect()).rejects.toThrow('NetworkOffline');
  await expect.element(log).toHaveTextContent('the assistant is unavailable');
  // Installed after the first attempt, so the single call counted below comes from the button. The
  // spy still calls the real method.
  const connect = vi.spyOn(widget, 'connect');
  await button('Try Again').click();
  expect(connect).toHaveBeenCalledOnce();
});

test('the user selects suggestions with the arrow keys', async () => {
  const { answer, sent, sockets, widget } = await createWidget({
    enableAutocomplete: true,
    enableAutocompleteClientCache: true,
  });
  await widget.connect();
  widget.openChat();
  await expect.element(input).toHaveFocus();
  await userEvent.keyboard('sho');
  // The array must match in length too: the three keystrokes lead to one request, for the full
  // text.
  await expect.poll(() => sent).toMatchObject([{ messagePayload: { type: 'suggest', query: 'sho' } }]);
  const suggestions = ['Show leads', 'Shoes (red)', 'Shops', 'Shovels', 'Shorts', 'Too many'];
  sockets[0]?.send(JSON.stringify({ suggestions }));
  const items = page.getByRole('list').getByRole('listitem');
  // The list shows at most five entries, in reverse order, so the best match is at the bottom.
  // "Too many" is the sixth and is dropped.
  await expect
    .poll(() => items.all().map((item) => item.element().textContent))
    .toEqual(['Shorts', 'Shovels', 'Shops', 'Shoes (red)', 'Show leads']);
  // Up starts at the bottom: "Show leads", then "Shoes (red)". Two steps down pass "Show leads"
  // again and leave the list, which brings back the typed "sho".
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  await expect.element(input).toHaveValue('Shoes (red)');
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(input).toHaveValue('sho');
  // The client filters the known suggestions for a longer text.
  await userEvent.keyboard('e');
  // Of the known suggestions, only "Shoes (red)" contains "shoe". The click needs this wait,
  // because a locator must match a single element.
  await expect.poll(() => items.all().length).toBe(1);
  await items.click();
  await expect.poll(() => sent.length).toBe(2);
  // The message directly follows the first request in `sent`, so typing the "e" asked the server
  // for nothing.
  expect(sent[1]).toMatchObject({ messagePayload: { text: 'Shoes (red)' } });

  await userEvent.fill(input, 'leads');
  await expect.poll(() => sent[2]).toMatchObject({ messagePayload: { query: 'leads' } });
  // The message goes out before the suggestions for "leads" arrive. Such a late reply must not
  // open the list again, and waiting for the later answer gives it time to do so.
  await userEvent.keyboard('{Enter}');
  sockets[0]?.send(JSON.stringify({ suggestions }));
  answer('Three leads');
  await expect.element(log).toHaveTextContent('Three leads');
  expect(items.all()).toEqual([]);
});

test('the window changes to the language that the user selects', async () => {
  const languages: unknown[] = [];
  const { sent, widget } = await createWidget({
    enableSpeech: true,
    multiLangChat: { supportedLangs: [{ lang: 'en' }, { lang: 'nl' }] },
    i18n: { nl: { inputPlaceholder: 'Typ een bericht', chatTitle: 'Praten' } },
  });
  widget.on('chatlanguagechange', (language) => languages.push(language));
  await widget.connect();
  widget.openChat();
  await button('Show Options').click();
  await page.getByRole('menuitem', { name: 'Select chat language' }).click();
  await page.getByRole('menuitem', { name: 'Dutch' }).click();
  // `input` can't be used here, since the placeholder that it searches for is now Dutch.
  await expect.element(page.getByRole('textbox', { name: 'Typ een bericht' })).toBeVisible();
  await expect.element(page.getByRole('region', { name: 'Praten' })).toBeVisible();
  // The server doesn't support spoken Dutch.
  await expect.element(button('Speak a message')).toBeDisabled();
  // The event with null comes before the user has selected a language.
  expect(languages).toEqual([null, 'nl']);
  expect(sent.at(-1)).toMatchObject({ profile: { languageTag: 'nl' } });
  widget.clearAllConversationsHistory();
});

test('the focus stays in the window when it opens, when the user speaks, and when the connection is lost', async () => {
  const phone = new SimulatedPhone();
  const { recognition } = createTestRecognition();
  const { widget } = await createWidget({ enableSpeech: true }, { recognition }, phone);
  await widget.connect();
  // The second click of a double click must neither close the window again nor take the focus from
  // the input.
  await button('Chat').dblClick();
  await expect.element(button('Chat')).not.toBeInTheDocument();
  await expect.element(input).toHaveFocus();
  await button('Speak a message').click();
  // In speech mode a button has the same name as the text field. The role tells them apart.
  await expect.element(button('Type a message')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Speak a message')).toHaveFocus();
  phone.network.goOffline();
  // The focus was on the speech button when the connection was lost, and has to move to the text
  // field instead of leaving the window.
  await expect.element(input).toHaveFocus();
});

test('the window shows uploads, and closes when the conversation ends', async () => {
  // Keeps the upload pending until the test resolves it, so the log can be checked while the
  // upload is running.
  const uploadedFile = new Deferred<UploadedFile>();
  const upload = () => uploadedFile.promise;
  const { answer, sent, widget } = await createWidget({}, { uploads: { setAddress() {}, upload } });
  const ended = vi.fn();
  widget.on('chatend', ended);
  await widget.connect();
  widget.openChat();
  answer({ type: 'text', text: 'Have you a plan?', actions: [{ type: 'postback', label: 'No', postback: {} }] });
  await expect(widget.sendAttachment(new File([], 'Empty.txt'))).rejects.toThrow('zero bytes');
  await expect.element(log).toHaveTextContent('Empty.txt - Upload Failed.');
  // The failed upload sent no message, so the actions of the last answer stay usable. The
  // successful one below disables them.
  await expect.element(button('No')).toBeEnabled();
  // Not awaited yet: the promise can't settle before `uploadedFile` is resolved below.
  const uploaded = widget.sendAttachment(new File(['1'], 'Plan.txt'));
  await expect.element(log).toHaveTextContent('Plan.txt');
  uploadedFile.resolve({ type: 'text/plain', url: 'https://files.example/1' });
  await uploaded;
  expect(sent).toMatchObject([{ messagePayload: { attachment: { url: 'https://files.example/1' } } }]);
  await expect.element(button('No')).toBeDisabled();

  await button('End Conversation').click();
  await button('Yes').click();
  // Confirming only asks the server to end the session. The window closes once the server has
  // answered with `sessionClosed`.
  await expect.poll(() => sent[1]).toMatchObject({ messagePayload: { type: 'closeSession' } });
  answer({ type: 'sessionClosed' });
  await expect.poll(() => widget.isChatOpened()).toBe(false);
  expect(ended).toHaveBeenCalledOnce();
  expect(widget.getConversationHistory().messages).toEqual([]);
  widget.openChat();
  // Opening the window connects again without a call of `connect`.
  await expect.poll(() => widget.isConnected()).toBe(true);
});

test('a new window restores the previous conversation', async () => {
  const phone = new SimulatedPhone();
  // Both windows need the same user and the same phone, or the second wouldn't find the history of
  // the first.
  const settings = { userId: 'ann', enableLocalConversationHistory: true, openChatOnLoad: true };
  const first = await createWidget(settings, {}, phone);
  await first.widget.connect();
  await first.widget.sendMessage('Hello');
  const actions = [{ type: 'postback', label: 'Go on', postback: {} }];
  first.answer({ type: 'text', text: 'Good morning', actions });
  await expect.element(button('Go on')).toBeEnabled();
  // Two windows at once would make the locators ambiguous.
  await first.widget.destroy();

  const { answer, widget } = await createWidget(settings, {}, phone);
  await widget.connect();
  await expect.element(log).toHaveTextContent(/Hello.*Good morning.*End of previous conversation/);
  // Restored actions belong to a conversation that has ended, so they can't be clicked, and
  // restored messages don't count as unread.
  await expect.element(button('Go on')).toBeDisabled();
  expect(widget.getUnreadMessagesCount()).toBe(0);
  answer('Welcome back');
  await expect.element(log).toHaveTextContent(/previous conversation.*Welcome back/);
  widget.clearConversationHistory();
  await expect.element(log).not.toHaveTextContent('Good morning');
});

test('hosts can embed the window and change its colors and font size', async () => {
  const host = document.createElement('div');
  host.id = 'chat-host';
  document.body.append(host);
  const colors = { text: 'rgb(1, 2, 3)', userText: 'rgb(4, 5, 6)' };
  const { widget } = await createWidget({ embedded: true, targetElement: host.id, theme: 'fernwick-dark', colors });
  const variable = (name: string) => getComputedStyle(host).getPropertyValue(name);
  // The dark theme has its own `--color-bot-text`, #ffffff, which would win if just the default
  // theme were changed. The setting `text` also colors bot messages, while `userText` takes
  // precedence for the user's.
  expect([variable('--color-bot-text'), variable('--color-user-text')]).toEqual([colors.text, colors.userText]);
  expect(widget.isChatOpened()).toBe(true);
  widget.setFontSize('17px');
  // The second call checks that a later size overrides an earlier one.
  widget.setFontSize('18px');
  expect(getComputedStyle(host).fontSize).toBe('18px');
  await widget.destroy();
  // The children, styles and class names are gone. Removing class names leaves the empty
  // attribute.
  expect(host.outerHTML).toBe('<div id="chat-host" class=""></div>');
  host.remove();
});

test('the window has the class names and ids that host style sheets use', async () => {
  const phone = new SimulatedPhone();
  const settings = { enableSpeech: true, enableAttachment: false, enableAutocomplete: true };
  const { answer, sent, sockets, widget } = await createWidget(settings, {}, phone);
  const namesBeforeConnecting = [
    '#connection-error',
    '.user-input-inline-send',
    '.button-send-inline',
    '.footer-button-svg-icon',
  ];
  const namesInConversation = ['.before-card', '.message-header-yellow', '.form-message-header', '.no-attach'];
  // Inserts the prefix after the first character, so ".no-attach" is searched as
  // ".yelt-chat-no-attach". Returning the missing names makes a failure say which ones they are.
  const findMissing = (names: readonly string[]) =>
    names.filter((name) => !document.querySelector(name.replace(/^./, '$&yelt-chat-')));
  widget.openChat();
  phone.network.goOffline();
  await expect(widget.connect()).rejects.toThrow('NetworkOffline');
  // These names are checked after a failed attempt, while the window shows the connection error.
  // The second list needs messages and suggestions.
  expect(findMissing(namesBeforeConnecting)).toEqual([]);
  phone.network.goOnline();
  await widget.connect();
  answer('Two offers:');
  answer({ type: 'card', layout: 'vertical', cards: [{ title: 'Bay doors' }] });
  answer({ type: 'form', headerText: 'Order 7', forms: [{ fields: [] }], formColumns: 1 });
  await input.fill('sho');
  await expect.poll(() => sent.length).toBe(1);
  sockets.at(-1)?.send(JSON.stringify({ suggestions: ['Show leads'] }));
  await expect.poll(() => findMissing(namesInConversation)).toEqual([]);
});

test('typing in an embedded window starts the next conversation', async () => {
  const host = document.createElement('div');
  host.id = 'chat-host';
  document.body.append(host);
  const { answer, sent, widget } = await createWidget({ embedded: true, targetElement: host.id });
  await widget.connect();
  answer({ type: 'sessionClosed' });
  await expect.poll(() => widget.isConnected()).toBe(false);
  await input.fill('Hello again');
  // Typing alone has to start the connection, because the button is enabled only while connected.
  await expect.element(button('Send message')).toBeEnabled();
  await button('Send message').click();
  await expect.poll(() => sent).toMatchObject([{ messagePayload: { text: 'Hello again' } }]);
  await widget.destroy();
  // Another test uses the same id, so a host left behind could be found in place of the new one.
  host.remove();
});

test('the button can be dragged, and still opens the window', async () => {
  const { widget } = await createWidget({ enableDraggableButton: true });
  const launcher = button('Chat').element();
  // Browsers throw here for a pointer id that isn't active, which is the case with dispatched
  // events.
  vi.spyOn(launcher, 'setPointerCapture').mockReturnValue();
  // Moves the pointer to the left and ends with the click that a browser sends after releasing it.
  // Events are dispatched synchronously, so the result can be read at once.
  const dragBy = (distance: number) => {
    const at = (clientX: number) => ({ clientX, clientY: 100, bubbles: true });
    launcher.dispatchEvent(new PointerEvent('pointerdown', at(300)));
    launcher.dispatchEvent(new PointerEvent('pointermove', at(300 - distance)));
    launcher.dispatchEvent(new PointerEvent('pointerup', at(300 - distance)));
    launcher.dispatchEvent(new MouseEvent('click', at(300 - distance)));
    return [launcher instanceof HTMLElement && launcher.style.translate, widget.isChatOpened()];
  };
  // Moving by 5 pixels is a drag, and its click doesn't open the window. The next drag adds to the
  // offset: -5 - 10 = -15. Moving by 4 pixels counts as a click and leaves the button in place.
  expect(dragBy(5)).toEqual(['-5px', false]);
  expect(dragBy(10)).toEqual(['-15px', false]);
  expect(dragBy(4)).toEqual(['-15px', true]);
});

test('destroying an open window removes its elements, timers and listeners', { timeout: 120_000 }, async () => {
  // Needed for `getTimerCount`, which counts fake timers only.
  vi.useFakeTimers();
  const spies = [vi.spyOn(window, 'addEventListener'), vi.spyOn(document, 'addEventListener')];
  const phone = new SimulatedPhone();
  const countLeftovers = () => [
    document.querySelectorAll('*').length,
    document.adoptedStyleSheets.length,
    vi.getTimerCount(),
  ];
  // Taken after the phone exists, so whatever the phone itself holds is part of both counts.
  const before = countLeftovers();
  for (let round = 0; round < 100; round++) {
    const { answer, widget } = await createWidget({ enableSpeech: true }, {}, phone);
    // Destroying the window may make a pending connection fail, and the empty handler prevents an
    // unhandled rejection.
    const connected = widget.connect().catch(() => {});
    widget.openChat();
    // Odd rounds destroy a connected window that has messages, even rounds one that may still be
    // connecting.
    if (round % 2) {
      await connected;
      answer('Hello');
      await widget.sendMessage('Hello');
    }
    await widget.destroy();
    // Lets an interrupted attempt finish before counting, since it could still hold a timer or a
    // socket.
    await connected;
    expect([...countLeftovers(), phone.sockets.count]).toEqual([...before, 0]);
  }
  const signals = spies.flatMap(({ mock }) =>
    mock.calls.map(([, , options]) => (typeof options === 'object' ? options.signal : undefined)),
  );
  // Without this, the next check would also pass if the spies had recorded nothing.
  expect(signals.length).toBeGreaterThan(100);
  // A listener added without a signal gives undefined and fails here too, so listeners on the
  // window and document need a signal that is aborted on destruction.
  expect(signals.filter((signal) => !signal?.aborted)).toEqual([]);
});
