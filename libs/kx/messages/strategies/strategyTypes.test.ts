/*
 * Checks how display options, mode and label settings are turned into a plan of strategies, with
 * one table row for each rule.
 */
import { expect, it } from 'vitest';
import { type AssistanceSettings, planStrategies } from './strategyTypes.ts';

/**
 * Each row overrides some of these. "provided" isn't a strategy type that accepts a label, so the
 * label ends up under "none" by default.
 */
const settings: AssistanceSettings = {
  mode: 'displayOptions',
  displayOptions: {},
  labelEdge: 'provided',
  hasPlaceholder: false,
  hasLabelHint: true,
};

it.each<[string, Partial<AssistanceSettings>, Record<string, string>]>([
  [
    'the first suitable strategy for each part',
    {
      displayOptions: {
        messages: 'inline',
        validatorHint: 'inline',
        converterHint: ['placeholder', 'notewindow'],
        title: 7,
      },
    },
    { placeholder: 'converterHint', inline: 'messages', none: 'validatorHint title labelEdge' },
  ],
  [
    'no placeholder strategy if the application has set a placeholder',
    { displayOptions: { converterHint: ['placeholder', 'notewindow'] }, hasPlaceholder: true },
    { notewindow: 'converterHint', none: 'labelEdge' },
  ],
  [
    'the label inside the field instead of a placeholder',
    { displayOptions: { converterHint: 'placeholder' }, labelEdge: 'inside' },
    { inside: 'labelEdge', none: '' },
  ],
  [
    'no label strategy without a label text',
    { labelEdge: 'insideformcontrol', hasLabelHint: false },
    { none: 'labelEdge' },
  ],
  [
    'a note window for everything except the help in compact mode',
    { mode: 'compact', displayOptions: { messages: 'inline', helpInstruction: 'none' } },
    { notewindow: 'messages validatorHint converterHint', none: 'helpInstruction labelEdge' },
  ],
  [
    'everything below the field if the theme requires it',
    { mode: 'reflow', displayOptions: { messages: 'notewindow', converterHint: 'none', title: ['none'] } },
    { userassistanceinline: 'messages title', none: 'converterHint labelEdge' },
  ],
])('plans %s', (_, overrides, expected) => {
  // In the first row, "inline" takes only messages, so the validator hint falls back to "none", as
  // does the title, whose 7 isn't a string. Joining the parts checks their order, but comparing
  // objects ignores the order of the strategies.
  const plan = planStrategies({ ...settings, ...overrides });
  expect(Object.fromEntries([...plan].map(([type, parts]) => [type, parts.join(' ')]))).toEqual(expected);
});
