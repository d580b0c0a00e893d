import { services, translation } from 'vkcore';
import { actionsWithLog } from '../actions.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Preferences and languages',
  render(host) {
    const preferences = services.UserPreferencesProvider.getInstance();
    const key = labelledInput('Key', 'colour');
    const value = labelledInput('Value', 'blue');
    const message = labelledInput('Message', '{count, plural, one {# day} other {# days}}');
    const count = labelledInput('Count', '3', { type: 'number' });
    host.append(
      make('div', { className: 'workbench-form' }, key.field, value.field, message.field, count.field),
      actionsWithLog({
        Store: () => preferences.setPreference(key.input.value, value.input.value),
        Read: () => preferences.getPreference(key.input.value),
        'Clear all': () => preferences.clearAllUserPreferences(),
        Format: () =>
          translation.ICUConversionProvider.getICUConvertedString({
            string: message.input.value,
            map: { count: count.input.valueAsNumber },
          }),
      }),
    );
  },
};
