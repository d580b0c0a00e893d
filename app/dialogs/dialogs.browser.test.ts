/*
 * Drives the alert box and the action sheet in a real browser, mostly through `dialogUtils`, and
 * checks the visible text, the arguments of callbacks and the focus. Before each test, a new host
 * element gets the dialogs and a focused launcher button, so a dialog that closes properly gives
 * the focus back to "Menu". The tests share `host` and the mock `answered`, which is reset each
 * time. Dialogs open and close asynchronously, so the helpers retry until the page has the
 * expected state.
 */
import { Context } from 'kxs/kxcontext';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { actions } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { placeDialogs } from '../start/placeDialogs.ts';
import type { AlertChoice } from './alertOptions.ts';
import { askAboutConflicts } from './conflictQuestion.ts';
import {
  closeActionSheet,
  closeAlert,
  openActionSheet,
  openInprogressAlert,
  showAlert,
  showConfirm,
} from './dialogUtils.ts';

let host: HTMLElement;
const app = useOfflineApp();
const answered = vi.fn();

beforeEach(async () => {
  answered.mockReset();
  host = document.createElement('main');
  host.innerHTML = '<button type="button" id="launcher">Menu</button>';
  document.body.append(host);
  placeDialogs(host);
  await Context.getPageContext().getBusyContext().whenReady(3000);
  // The launcher needs the focus before a dialog opens, since the tests expect the focus to return
  // there.
  document.getElementById('launcher')?.focus();
});

afterEach(async () => {
  closeAlert();
  closeActionSheet();
  // Waits until both dialogs have disappeared, so that the host isn't removed while one is still
  // closing.
  await expectShown();
  host.remove();
});

/**
 * Compares the texts of all visible alert cards and sheet panels, so an unexpected dialog fails
 * the check, too. Without arguments, it waits until none is visible.
 */
function expectShown(...texts: readonly string[]): Promise<void> {
  return vi.waitFor(() => {
    const boxes = [...document.querySelectorAll('.alert-box-card, .action-sheet-panel')];
    const visible = boxes.filter((box) => box.checkVisibility());
    // Drops the lower-case word "close" and collapses white space, so a title, a message and a
    // button on separate lines read as "Sure? All goes Reset". Text left over from an earlier
    // dialog would show up here.
    expect(visible.map((box) => box.textContent.replace(/close|\s+/g, ' ').trim())).toEqual(texts);
  });
}

const expectFocus = (text: string) => vi.waitFor(() => expect(document.activeElement?.textContent.trim()).toBe(text));

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Clicks 3 pixels from the upper left corner of the element, where its backdrop isn't covered by
 * the card or panel.
 */
const pressBeside = (selector: string) =>
  userEvent.click(document.querySelector(selector) ?? host, { position: { x: 3, y: 3 } });

/**
 * Serves both dialogs: a question needs exactly two answers with the main one first, and a sheet
 * needs only the labels.
 */
const choices: readonly [AlertChoice, AlertChoice] = [
  { id: 'yes', label: 'Reset' },
  { id: 'no', label: 'Keep' },
];

describe('the alert box', () => {
  // Each row has a name, a way to answer and the argument that the callback should receive.
  // Closing without an answer gives null.
  it.each([
    ['the main answer', () => press('Reset'), choices[0]],
    ['the other answer', () => press('Keep'), choices[1]],
    ['the close control', () => press('Close'), null],
    ['the Escape key', () => userEvent.keyboard('{Escape}'), null],
    ['a tap beside it', () => pressBeside('.alert-box'), null],
  ])('accepts %s, and restores the focus', async (_, answer, expected) => {
    showConfirm({ title: 'Sure?', message: 'All goes', items: choices, callback: answered });
    await expectFocus('Reset');
    await answer();
    await expectShown();
    // The outer list has one entry, so this also proves that the callback ran only once.
    expect(answered.mock.calls).toEqual([[expected]]);
    await expectFocus('Menu');
  });

  // `isDeletion` selects the wording of the buttons. The first button has the id "insist", which
  // resolves to true, and the second one resolves to false.
  it.each([
    [false, 'Save anyway', true],
    [false, 'Don’t save', false],
    [true, 'Delete anyway', true],
  ])('asks whose values to keep (deletion: %s, answer: "%s")', async (isDeletion, label, expected) => {
    askAboutConflicts(app.runtime);
    // Not awaited yet, because the promise settles only after a button has been pressed.
    const answer = app.runtime.read(actions.askToOverwrite)({
      reason: 'Another user has changed Name.',
      isDeletion,
    });
    await press(label);
    expect(await answer).toBe(expected);
  });

  it('shows the alert that an answer opens, without texts from the question', async () => {
    showConfirm({ title: 'Sure?', items: choices, callback: () => showAlert({ message: 'Offline' }) });
    await press('Reset');
    await expectShown('Offline OK');
    await expectFocus('OK');
    // An alert that opens over another plain alert updates it: the title and label are new, while
    // the omitted message stays "Offline".
    showAlert({ title: 'Now', callback: answered, label: 'Fine' });
    await expectShown('Now Offline Fine');
    // After closing, nothing is carried over, so the next alert has neither the title "Now" nor
    // the label "Fine". Closing from code doesn't call the callback either.
    closeAlert();
    showAlert({ message: 'Last' });
    await expectShown('Last OK');
    expect(answered).not.toHaveBeenCalled();
  });

  // While the first question is open, later dialogs queue up in order. "Offline" leaves the queue
  // through its signal and "Exporting" through `closeAlert`, so "Exported" and then "Open it?"
  // remain.
  it('makes other alerts wait until an open question is answered', async () => {
    showConfirm({ message: 'Delete?', items: choices, callback: answered });
    const controller = new AbortController();
    showAlert({ message: 'Offline', until: controller.signal });
    showAlert({ message: 'Exporting', nonDismissable: true });
    // This and `closeAlert` apply to the waiting "Exporting" alert and leave the visible question
    // alone.
    openInprogressAlert();
    closeAlert();
    showAlert({ message: 'Exported' });
    showConfirm({ message: 'Open it?', items: choices, callback: answered });
    await expectShown('Delete? Reset Keep');
    controller.abort();
    await press('Keep');
    await expectShown('Exported OK');
    await press('OK');
    await expectShown('Open it? Reset Keep');
    await press('Reset');
    expect(answered.mock.calls).toEqual([[choices[1]], [choices[0]]]);
  });

  it('stays open when the sheet below it closes', async () => {
    openActionSheet({ items: [{ label: 'Share' }], callback: () => {} });
    await expectFocus('Share');
    showConfirm({ message: 'Save yours?', items: choices, callback: answered });
    await expectFocus('Reset');
    // Closes the sheet underneath, which must neither close the question nor take its answer.
    closeActionSheet();
    await expectShown('Save yours? Reset Keep');
    await press('Reset');
    expect(answered.mock.calls).toEqual([[choices[0]]]);
  });

  it("can't be closed by the user while work is in progress", async () => {
    showAlert({ message: 'Exporting', nonDismissable: true, callback: answered });
    openInprogressAlert();
    // The text has no "OK", since the button is gone while the spinner shows.
    await expectShown('Exporting');
    await userEvent.keyboard('{Escape}');
    await pressBeside('.alert-box');
    await expectShown('Exporting');
    expect(answered).not.toHaveBeenCalled();
    closeAlert();
    showAlert({ message: 'Done', callback: answered });
    await press('Close');
    // One call in total: the close control of the second alert counts as pressing its button, and
    // `closeAlert` hasn't called the callback of the first one.
    expect(answered).toHaveBeenCalledOnce();
  });

  it('shows the next alert when the work is done', async () => {
    showAlert({ message: 'Exporting', nonDismissable: true });
    openInprogressAlert();
    await expectShown('Exporting');
    // Unlike a plain alert, one that shows progress isn't updated by the next alert, which waits.
    // `closeAlert` then ends the work's alert and not the waiting one.
    showAlert({ message: 'Offline' });
    closeAlert();
    await expectShown('Offline OK');
  });

  it("shows the progress of work until it's done or the user cancels it", async () => {
    const box = document.querySelector('kx-vkm-alert-box');
    // Called on the element itself, since `dialogUtils` has no function for loading progress.
    box?.showLoading(answered, 'Getting ready');
    await expectShown('Getting ready Cancel');
    box?.updateLoading(40, '2 of 5');
    await expectShown('2 of 5 Cancel');
    await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '40');
    await press('Cancel');
    expect(answered).toHaveBeenCalledOnce();
    box?.showLoading();
    // Requested while the progress is still shown, so `hideLoading` must not take this alert away
    // with it.
    showAlert({ message: 'It failed' });
    box?.hideLoading();
    await expectShown('It failed OK');
  });
});

it('waits for dialogs that are still loading', async () => {
  // Without the box that has finished loading, `showAlert` finds none that is ready and has to
  // check again every 50 ms until the new one is complete.
  host.querySelector('kx-vkm-alert-box')?.remove();
  placeDialogs(host);
  showAlert({ message: 'Offline' });
  await expectShown('Offline OK');
});

describe('the action sheet', () => {
  // A choice arrives together with its event, whereas closing the sheet passes null as the only
  // argument.
  it.each([
    ['a choice', () => press('Keep'), [choices[1], expect.any(Event)]],
    ['its handle', () => press('Close'), [null]],
    ['the Escape key', () => userEvent.keyboard('{Escape}'), [null]],
    ['a tap beside it', () => pressBeside('.action-sheet'), [null]],
  ])('accepts %s, and restores the focus', async (_, answer, expected) => {
    openActionSheet({ items: choices, title: 'Reset?', description: 'All goes', callback: answered });
    await expectShown('Reset? All goes Reset Keep');
    await expectFocus('Reset');
    await answer();
    await expectShown();
    expect(answered.mock.calls).toEqual([expected]);
    await expectFocus('Menu');
  });

  it('opens at its button if the window is wide, and otherwise at the lower edge', async () => {
    // Registered before the first change of size, so that later tests get a narrow window even if
    // this one fails.
    onTestFinished(() => page.viewport(390, 844));
    const bottomOf = (selector: string) => document.querySelector(selector)?.getBoundingClientRect().bottom ?? 0;
    const topOf = (selector: string) => document.querySelector(selector)?.getBoundingClientRect().top ?? 0;
    const open = async (width: number) => {
      await page.viewport(width, 844);
      openActionSheet({
        items: choices,
        // Opens a second sheet from the first, to check that it keeps the same position.
        callback: () => openActionSheet({ items: [{ label: 'Yes' }], callback() {} }),
      });
      await expectFocus('Reset');
    };
    await open(1100);
    expect(topOf('.action-sheet-panel') - bottomOf('#launcher')).toBeCloseTo(4);
    await press('Keep');
    await expectFocus('Yes');
    // The second sheet is also placed 4 pixels below the launcher, although the focus was on a
    // button of the first sheet when it opened.
    expect(topOf('.action-sheet-panel') - bottomOf('#launcher')).toBeCloseTo(4);
    await press('Yes');
    await expectFocus('Menu');
    await open(390);
    // Retries because the focus can arrive before the panel has reached the lower edge of the
    // window.
    await vi.waitFor(() => expect(bottomOf('.action-sheet-panel')).toBe(innerHeight));
  });

  it('opens another sheet for a choice, without texts from the first one', async () => {
    const more = () => openActionSheet({ items: [{ label: 'This one' }], title: 'Which?', callback: answered });
    openActionSheet({ items: choices, description: 'All goes', callback: more });
    await press('Reset');
    // The description "All goes" of the first sheet must be gone, as the second one has none.
    await expectShown('Which? This one');
    await expectFocus('This one');
    closeActionSheet();
    openActionSheet({ items: choices, callback: answered });
    await expectShown('Reset Keep');
    expect(answered).not.toHaveBeenCalled();
  });

  it('ignores the second tap of a double tap if the first one has opened another sheet', async () => {
    const ask = () => openActionSheet({ items: [{ label: 'Delete' }], callback: answered });
    openActionSheet({ items: [{ label: 'The whole series' }], callback: ask });
    await expectFocus('The whole series');
    // The second click can land on "Delete", which appears where the first choice was. It must not
    // count as an answer, but a separate press afterwards does.
    await userEvent.dblClick(page.getByRole('button', { name: 'The whole series' }));
    await expectShown('Delete');
    expect(answered).not.toHaveBeenCalled();
    await press('Delete');
    expect(answered).toHaveBeenCalledOnce();
  });

  it('stays open below an alert', async () => {
    openActionSheet({ items: choices, callback: answered });
    await expectFocus('Reset');
    showAlert({ message: 'Offline' });
    await expectFocus('OK');
    await pressBeside('.alert-box');
    // The tap closes only the alert. The sheet stays and doesn't take the tap as closing it
    // without a choice.
    await expectShown('Reset Keep');
    expect(answered).not.toHaveBeenCalled();
  });

  it('cycles through the choices with the arrow keys', async () => {
    openActionSheet({ items: choices, callback: answered });
    await expectFocus('Reset');
    // Starts at "Reset", index 0 of 2. ArrowUp gives -1, which `at` reads as the last choice,
    // "Keep". ArrowDown then gives (1 + 1) % 2 = 0, which is "Reset" again.
    for (const [key, label] of Object.entries({ ArrowUp: 'Keep', ArrowDown: 'Reset' })) {
      await userEvent.keyboard(`{${key}}`);
      await expectFocus(label);
    }
  });
});
