import { AgentUtils } from '../../kernel/agent.ts';

const { ANDROID, IOS, WINDOWSPHONE } = AgentUtils.OS;
export const keyboards: readonly string[] = ['email', 'number', 'search', 'tel', 'text', 'url'];

const phones: readonly string[] = [ANDROID, IOS, WINDOWSPHONE];

/** Turns off autocorrection, because the text isn't normal language. Attributes set by the application are kept. */
export function disableAutocorrection(input: HTMLElement): void {
  for (const name of ['autocapitalize', 'autocorrect']) {
    if (!input.hasAttribute(name)) input.setAttribute(name, 'off');
  }
  input.spellcheck = false;
}

/** Makes phones show the first preferred keyboard that is allowed. */
export function setKeyboard(input: HTMLInputElement, allowed: readonly string[], preferred: readonly unknown[]): void {
  const keyboard =
    preferred.find((type): type is string => typeof type === 'string' && allowed.includes(type)) ?? 'text';
  // Browsers clear inputs of type "number" if they contain a formatted number, such as "1,234.50 €". In inputs of type
  // "email", they change "kim@käthe.de" to "kim@xn--kthe-loa.de".
  const isRewritten = keyboard === 'number' || keyboard === 'email';
  const type = !isRewritten && phones.includes(AgentUtils.getAgentInfo().os) ? keyboard : 'text';
  if (input.type !== type) input.type = type;
  input.inputMode = keyboard === 'number' ? 'decimal' : keyboard;
  if (keyboard === 'email') disableAutocorrection(input);
}
