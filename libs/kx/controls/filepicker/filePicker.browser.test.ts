/*
 * Tests the file picker and `pickFiles` in a browser, without real file dialogs. A spy on `click`
 * records the inputs that would have opened one, and `choose` plays the user by filling the latest
 * input. `recordEvents` collects what the picker reports. The tests poll that list, because the
 * picker waits for its listeners before it reports a selection.
 */
import axe from 'axe-core';
import { pickFiles } from 'kxs/kxfilepickerutils';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxfilepicker';

const page = useTestPage();
const photo = new File(['1'], 'a.png', { type: 'image/png' });
const text = new File(['1'], 'a.txt', { type: 'text/plain' });
let dialogs: HTMLInputElement[];

beforeEach(() => {
  dialogs = [];
  // Replaces `click`, because the browser's own file dialog would stay open.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    dialogs.push(this);
  });
});

afterEach(() => vi.restoreAllMocks());

/**
 * A `FileList` can't be constructed, so a `DataTransfer` makes it. Setting `files` from a script
 * fires no event, hence the `change` event by hand.
 */
function choose(...files: readonly File[]): void {
  const input = dialogs.at(-1);
  if (!input) throw new Error('No dialog is open.');
  const transfer = new DataTransfer();
  for (const file of files) transfer.items.add(file);
  input.files = transfer.files;
  input.dispatchEvent(new Event('change'));
}

/**
 * Puts selections, as lists of names, and refusals, as their messages, into one list, so that a
 * test can also check their order.
 */
function recordEvents(picker: HTMLElement): unknown[] {
  const events: unknown[] = [];
  picker.addEventListener('kxSelect', (event) => {
    if (event instanceof CustomEvent) events.push([...event.detail.files].map(({ name }: File) => name));
  });
  picker.addEventListener('kxInvalidSelect', (event) => {
    if (event instanceof CustomEvent) events.push(event.detail.messages);
  });
  return events;
}

it('kx-file-picker opens the file dialog by mouse or keyboard, and accepts only files of the right type', async () => {
  const picker = await page.show('<kx-file-picker accept=\'["image/*"]\' selection-mode="single"></kx-file-picker>');
  const events = recordEvents(picker);
  // The `region` rule wants all content inside landmarks, which is a matter for whole pages and
  // not for a single component.
  const { violations } = await axe.run(page.host, { rules: { region: { enabled: false } } });
  expect(violations.map(({ id }) => id)).toEqual([]);
  await userEvent.click(page.find('.kx-filepicker-dropzone'));
  choose(photo);
  picker.focus();
  await userEvent.keyboard('{Enter}');
  expect(dialogs.map(({ accept, multiple }) => [accept, multiple])).toEqual([
    ['image/*', false],
    ['image/*', false],
  ]);
  choose(text);
  await expect
    .poll(() => events)
    .toEqual([['a.png'], [{ severity: 'error', summary: 'You can’t add files of type text/plain here.' }]]);
  picker.disabled = true;
  await page.settle();
  page.find('.kx-filepicker-dropzone').click();
  // Still the two dialogs from before: the click on the disabled picker has added none.
  expect(dialogs).toHaveLength(2);
});

it('kx-file-picker opens one dialog for its trigger button, and selects no files that a listener refuses', async () => {
  const picker = await page.show('<kx-file-picker><button slot="trigger">Add</button></kx-file-picker>');
  const events = recordEvents(picker);
  picker.addEventListener('kxBeforeSelect', (event) => {
    // The reason of the rejected promise reaches `kxInvalidSelect` unchanged, which is why the
    // test expects a plain string below.
    if (event instanceof CustomEvent) event.detail.accept(Promise.reject('Too large'));
  });
  page.find('button').focus();
  // The browser turns Enter on a button into a click. The picker must not open a second dialog for
  // the key itself.
  await userEvent.keyboard('{Enter}');
  expect(dialogs).toHaveLength(1);
  await picker._doSelectHelper([photo, text]);
  await expect.poll(() => events).toEqual(['Too large']);
});

it('kx-file-picker shows whether it accepts files while they are dragged over it', async () => {
  const picker = await page.show('<kx-file-picker accept=\'["image/*"]\'></kx-file-picker>');
  const events = recordEvents(picker);
  const zone = page.find('.kx-filepicker-dropzone');
  const fireDragEvent = (type: string, file: File) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(file);
    zone.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));
  };
  fireDragEvent('dragenter', text);
  await expect.poll(() => zone.className).toContain('kx-invalid-drop');
  // Ends the first drag. Without it the picker would treat the photo as part of the same drag and
  // not check it.
  fireDragEvent('dragleave', text);
  fireDragEvent('dragenter', photo);
  await expect.poll(() => zone.className).toContain('kx-valid-drop');
  fireDragEvent('drop', photo);
  // The first event is the refusal of the dragged text file, the second the selection of the
  // dropped photo.
  await expect.poll(() => events).toHaveLength(2);
  expect([events[1], zone.className]).toEqual([['a.png'], 'kx-filepicker-dropzone']);
});

// The accept list is joined with commas, and the capture 'none' leaves the attribute out.
it.each([
  [{ capture: 'environment', selectionMode: 'multiple' }, ['', true, 'environment']],
  [{ capture: 'none', accept: ['image/*', '.pdf'], selectionMode: 'single' }, ['image/*,.pdf', false, null]],
] as const)('pickFiles opens the file dialog with the options %j', (options, expected) => {
  const callback = vi.fn();
  pickFiles(callback, options);
  expect(dialogs.map((input) => [input.accept, input.multiple, input.getAttribute('capture')])).toEqual([expected]);
  choose(photo);
  expect(callback.mock.calls[0]?.[0]).toHaveLength(1);
});
