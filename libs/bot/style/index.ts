import { commonStyle } from './common.ts';
import { controlStyle } from './controls.ts';
import { messageStyle } from './messages.ts';
import { noticeStyle } from './notices.ts';
import { paletteStyle } from './palette.ts';
import { structuredMessageStyle } from './structuredMessages.ts';
import { windowStyle } from './window.ts';

/** Style sheet of the chat window. Class names have no prefix yet. */
export const style = [
  paletteStyle,
  commonStyle,
  windowStyle,
  controlStyle,
  messageStyle,
  structuredMessageStyle,
  noticeStyle,
].join('');

/** Adds the window's prefix to all class names. Hosts can choose the prefix. */
export const prefixClasses = (text: string, prefix: string): string => text.replace(/\.(?=[a-z])/gi, `.${prefix}-`);
