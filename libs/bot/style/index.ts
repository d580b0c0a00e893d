import { commonStyle } from './common.ts';
import { controlStyle } from './controls.ts';
import { messageStyle } from './messages.ts';
import { noticeStyle } from './notices.ts';
import { paletteStyle } from './palette.ts';
import { structuredMessageStyle } from './structuredMessages.ts';
import { windowStyle } from './window.ts';

/** The look of the chat window. */
export const style = [
  paletteStyle,
  commonStyle,
  windowStyle,
  controlStyle,
  messageStyle,
  structuredMessageStyle,
  noticeStyle,
].join('');

/** Class names are written without the window's prefix, which hosts can choose. */
export const prefixClasses = (text: string, prefix: string): string => text.replace(/\.(?=[a-z])/gi, `.${prefix}-`);
