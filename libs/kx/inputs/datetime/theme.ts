import { Config } from '../../kernel/l10n/config.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';

/** What the theme says of all fields for dates and times. */
export const getPickerTheme = (member: string): unknown =>
  ThemeUtils.parseJSONFromFontFamily('kx-inputdatetime-option-defaults')?.[member];

/** Whether a picker opens below its field and leaves the page in reach, and not as a sheet at the window's bottom. */
export const isDropdownLayout = (): boolean =>
  Config.getDeviceRenderMode() !== 'phone' && getPickerTheme('showPickerOnDesktop') !== 'enabled';
