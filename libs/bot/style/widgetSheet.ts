import { prefixClasses, style } from './index.ts';

/**
 * The style sheet of one chat window. It is constructed, since the content policy of many pages blocks style elements that
 * a script makes.
 */
export class WidgetSheet {
  readonly #sheet = new CSSStyleSheet();
  readonly #prefix: string;

  constructor(prefix: string) {
    this.#prefix = prefix;
    this.#sheet.replaceSync(prefixClasses(style, prefix));
    document.adoptedStyleSheets.push(this.#sheet);
  }

  /** Replaces the value of a variable in all themes. */
  setVariable(name: `--${string}`, value: string): void {
    for (const rule of this.#sheet.cssRules) {
      if (rule instanceof CSSStyleRule && rule.style.getPropertyValue(name)) rule.style.setProperty(name, value);
    }
  }

  /** Adds a declaration that beats the earlier ones. Class names in the selector have no prefix. */
  add(selector: string, property: string, value: string, priority: 'important' | '' = ''): void {
    const index = this.#sheet.insertRule(`${prefixClasses(selector, this.#prefix)} {}`, this.#sheet.cssRules.length);
    const rule = this.#sheet.cssRules[index];
    if (rule instanceof CSSStyleRule) rule.style.setProperty(property, value, priority);
  }

  destroy(): void {
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((sheet) => sheet !== this.#sheet);
  }
}

/** The variable that a member of the `colors` setting names: "headerText" stands for "--color-header-text". */
export const colorVariable = (name: string): `--color-${string}` =>
  `--color-${name.replace(/[A-Z]/g, (letter) => `-${letter}`).toLowerCase()}`;
