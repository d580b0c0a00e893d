/*
 * Runs one scenario against `PastActions` in each of its three modes, with fake answers that
 * record which of their two buttons are enabled. Every expectation builds on the steps before it:
 * an answer is restored, another is added live and then outdated, the connection drops and
 * returns, and a button is pressed and restored.
 */
import { expect, it } from 'vitest';
import { type Answer, PastActions } from './pastActions.ts';

/** Creates an answer with a link and a postback button. `getUsableButtons` returns the enabled ones. */
function createAnswer() {
  let [link, postback] = [true, true];
  const set = (isLink: boolean, isPostback: boolean) => () => {
    [link, postback] = [isLink, isPostback];
  };
  const answer: Answer = {
    enableActions: set(true, true),
    disableActions: set(false, false),
    // Reads `link` when called, not when the answer is created, so a link that was disabled
    // earlier stays disabled.
    enablePostbacks: () => set(link, true)(),
    disablePostbacks: () => set(link, false)(),
  };
  return { answer, getUsableButtons: () => [...(link ? ['link'] : []), ...(postback ? ['postback'] : [])] };
}

it.each([
  ['all', [], []],
  ['postback', ['link'], []],
  ['none', ['link', 'postback'], ['link', 'postback']],
] as const)(
  'disables the buttons of earlier answers as set by `disablePastActions`: %s',
  (mode, usableWhenOutdated, usableAfterPress) => {
    const actions = new PastActions(mode);
    const [restored, live, latest] = [createAnswer(), createAnswer(), createAnswer()];
    actions.add(restored.answer, { isRestored: true });
    actions.setConnected(true);
    actions.add(live.answer, { isRestored: false });
    expect([restored.getUsableButtons(), live.getUsableButtons()]).toEqual([usableWhenOutdated, ['link', 'postback']]);
    actions.markAllOutdated();
    actions.add(latest.answer, { isRestored: false });
    actions.setConnected(false);
    expect(latest.getUsableButtons()).toEqual(['link']);
    // Unless the mode is `none`, `live` is no longer tracked at this point, so reconnecting must
    // enable the postback button of `latest` only.
    actions.setConnected(true);
    expect([live.getUsableButtons(), latest.getUsableButtons()]).toEqual([usableWhenOutdated, ['link', 'postback']]);
    actions.markPressed(latest.answer);
    expect(latest.getUsableButtons()).toEqual(usableAfterPress);
    actions.restore(latest.answer);
    expect(latest.getUsableButtons()).toEqual(['link', 'postback']);
  },
);
