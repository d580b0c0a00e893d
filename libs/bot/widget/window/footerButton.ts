import type { TextKey } from '../../sdk/strings.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import type { BuiltInIcon } from '../dom/icons.ts';
import { type Labels, setLabel } from './labels.ts';

export interface FooterButtonOptions {
  readonly css: string;
  readonly icon: BuiltInIcon;
  readonly text: TextKey;
}

export function createFooterButton(util: DOMUtil, labels: Labels, { css, icon, text }: FooterButtonOptions) {
  const title = util.translations[text];
  const button = util.createIconButton({
    css: ['footer-button', css],
    icon: util.getIcon(icon),
    iconCss: ['footer-button-icon'],
    title,
  });
  labels.add(() => setLabel(button, util.translations[text]));
  return button;
}
