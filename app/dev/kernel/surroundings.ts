/*
 * Prints the screen range, device type, locale and theme as JSON, once at the start and again when
 * the screen range changes. Only the range is observed, so a change of locale or theme alone
 * doesn't refresh the text.
 */
import { Config } from 'kxs/kxconfig';
import { ResponsiveObservableUtils } from 'kxs/kxresponsiveobservableutils';
import { ThemeUtils } from 'kxs/kxthemeutils';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Device, locale and theme',
  render(host) {
    const range = ResponsiveObservableUtils.createScreenRangeObservable();
    const facts = make('pre', { className: 'workbench-tile' });
    const show = () => {
      const device = Config.getDeviceType();
      const theme = ThemeUtils.parseJSONFromFontFamily('kx-theme-json');
      const environment = { screen: range.peek(), device, locale: Config.getLocale(), theme };
      facts.textContent = JSON.stringify(environment, undefined, 2);
    };
    show();
    host.append(facts);
    return range.subscribe(show);
  },
};
