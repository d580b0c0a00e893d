import { expect, it } from 'vitest';
import { type AssistanceSettings, planStrategies } from './strategyTypes.ts';

const settings: AssistanceSettings = {
  mode: 'displayOptions',
  displayOptions: {},
  labelEdge: 'provided',
  hasPlaceholder: false,
  hasLabelHint: true,
};

it.each<[string, Partial<AssistanceSettings>, Record<string, string>]>([
  [
    'the first way that suits each part',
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
    'no placeholder in place of that of the page',
    { displayOptions: { converterHint: ['placeholder', 'notewindow'] }, hasPlaceholder: true },
    { notewindow: 'converterHint', none: 'labelEdge' },
  ],
  [
    'the label inside, which leaves no room for a placeholder',
    { displayOptions: { converterHint: 'placeholder' }, labelEdge: 'inside' },
    { inside: 'labelEdge', none: '' },
  ],
  ['no label without a text', { labelEdge: 'insideformcontrol', hasLabelHint: false }, { none: 'labelEdge' }],
  [
    'a note window for all but the help, where there is little room',
    { mode: 'compact', displayOptions: { messages: 'inline', helpInstruction: 'none' } },
    { notewindow: 'messages validatorHint converterHint', none: 'helpInstruction labelEdge' },
  ],
  [
    'all below the field, where the theme wants it so',
    { mode: 'reflow', displayOptions: { messages: 'notewindow', converterHint: 'none', title: ['none'] } },
    { userassistanceinline: 'messages title', none: 'converterHint labelEdge' },
  ],
])('plans %s', (_, given, expected) => {
  const plan = planStrategies({ ...settings, ...given });
  expect(Object.fromEntries([...plan].map(([type, parts]) => [type, parts.join(' ')]))).toEqual(expected);
});
