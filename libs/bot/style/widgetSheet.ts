import { prefixClasses, style } from './index.ts';

/**
 * Style sheet of a chat window. It's a constructed sheet, because the content security policy of many pages blocks
 * style elements that scripts create.
 */
export class WidgetSheet {
  readonly #sheet = new CSSStyleSheet();
  readonly #prefix: string;

  constructor(prefix: string) {
    this.#prefix = prefix;
    this.#sheet.replaceSync(prefixClasses(style, prefix));
    document.adoptedStyleSheets.push(this.#sheet);
  }

  /** Replaces the value of a CSS variable in all themes. */
  setVariable(name: `--${string}`, value: string): void {
    for (const rule of this.#sheet.cssRules) {
      if (rule instanceof CSSStyleRule && rule.style.getPropertyValue(name)) rule.style.setProperty(name, value);
    }
  }

  /** Adds a declaration that overrides earlier ones. Class names in the selector have no prefix. */
  add(selector: string, property: string, value: string, priority: 'important' | '' = ''): void {
    const index = this.#sheet.insertRule(`${prefixClasses(selector, this.#prefix)} {}`, this.#sheet.cssRules.length);
    const rule = this.#sheet.cssRules[index];
    if (rule instanceof CSSStyleRule) rule.style.setProperty(property, value, priority);
  }

  destroy(): void {
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((sheet) => sheet !== this.#sheet);
  }
}

/** Returns the CSS variable for a member of the `colors` setting: "headerText" becomes "--color-header-text". */
export const colorVariable = (name: string): `--color-${string}` =>
  `--color-${name.replace(/[A-Z]/g, (letter) => `-${letter}`).toLowerCase()}`;
