import { Config } from '../../kernel/l10n/config.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';

/** Returns a theme setting for all date and time fields. */
export const getPickerTheme = (member: string): unknown =>
  ThemeUtils.parseJSONFromFontFamily('kx-inputdatetime-option-defaults')?.[member];

/** Whether pickers open as a dropdown below their field, instead of as a sheet at the bottom of the window. */
export const isDropdownLayout = (): boolean =>
  Config.getDeviceRenderMode() !== 'phone' && getPickerTheme('showPickerOnDesktop') !== 'enabled';
