import { expect, it } from 'vitest';
import { type Answer, PastActions } from './pastActions.ts';

/** Creates an answer with a link and a postback button. `usable` returns the enabled ones. */
function createAnswer() {
  let [link, postback] = [true, true];
  const set = (isLink: boolean, isPostback: boolean) => () => {
    [link, postback] = [isLink, isPostback];
  };
  const answer: Answer = {
    enableActions: set(true, true),
    disableActions: set(false, false),
    enablePostbacks: () => set(link, true)(),
    disablePostbacks: () => set(link, false)(),
  };
  return { answer, usable: () => [...(link ? ['link'] : []), ...(postback ? ['postback'] : [])] };
}

it.each([
  ['all', [], []],
  ['postback', ['link'], []],
  ['none', ['link', 'postback'], ['link', 'postback']],
] as const)('disables the buttons of earlier answers as set by `disablePastActions`: %s', (mode, outdated, used) => {
  const actions = new PastActions(mode);
  const [restored, live, latest] = [createAnswer(), createAnswer(), createAnswer()];
  actions.add(restored.answer, { isRestored: true });
  actions.setConnected(true);
  actions.add(live.answer, { isRestored: false });
  expect([restored.usable(), live.usable()]).toEqual([outdated, ['link', 'postback']]);
  actions.outdate();
  actions.add(latest.answer, { isRestored: false });
  actions.setConnected(false);
  expect(latest.usable()).toEqual(['link']);
  actions.setConnected(true);
  expect([live.usable(), latest.usable()]).toEqual([outdated, ['link', 'postback']]);
  actions.use(latest.answer);
  expect(latest.usable()).toEqual(used);
  actions.restore(latest.answer);
  expect(latest.usable()).toEqual(['link', 'postback']);
});
