/*
 * Creates a button for the footer and registers its label, so that the text follows the language
 * of the window.
 */
import type { TextKey } from '../../sdk/strings.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import { type BuiltInIcon, isSVG } from '../dom/icons.ts';
import { type Labels, setLabel } from './labels.ts';

export interface FooterButtonOptions {
  readonly css: readonly string[];
  readonly icon: BuiltInIcon;
  readonly text: TextKey;
}

export function createFooterButton(util: DOMUtil, labels: Labels, { css, icon, text }: FooterButtonOptions) {
  const title = util.translations[text];
  // The icon needn't be an SVG, so its class is chosen by what `getIcon` returns.
  const drawing = util.getIcon(icon);
  const button = util.createIconButton({
    css: ['footer-button', ...css],
    icon: drawing,
    iconCss: [isSVG(drawing) ? 'footer-button-svg-icon' : 'footer-button-icon'],
    title,
  });
  labels.add(() => setLabel(button, util.translations[text]));
  return button;
}
