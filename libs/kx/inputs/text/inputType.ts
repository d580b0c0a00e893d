import { AgentUtils } from '../../kernel/agent.ts';

const { ANDROID, IOS, WINDOWSPHONE } = AgentUtils.OS;
export const keyboards: readonly string[] = ['email', 'number', 'search', 'tel', 'text', 'url'];

const phones: readonly string[] = [ANDROID, IOS, WINDOWSPHONE];

/** Has phones leave alone what is typed, since it is no word. The page may have said otherwise. */
export function keepAsTyped(input: HTMLElement): void {
  for (const name of ['autocapitalize', 'autocorrect']) {
    if (!input.hasAttribute(name)) input.setAttribute(name, 'off');
  }
  input.spellcheck = false;
}

/** Has phones bring up the first of the wanted keyboards that is allowed. */
export function setKeyboard(input: HTMLInputElement, allowed: readonly string[], wanted: readonly unknown[]): void {
  const keyboard = wanted.find((type): type is string => typeof type === 'string' && allowed.includes(type)) ?? 'text';
  // Browsers empty inputs of the type "number" that hold a number as people write it, such as "1,234.50 €", and turn
  // "kim@käthe.de" into "kim@xn--kthe-loa.de" in those of the type "email".
  const isRewritten = keyboard === 'number' || keyboard === 'email';
  const type = !isRewritten && phones.includes(AgentUtils.getAgentInfo().os) ? keyboard : 'text';
  if (input.type !== type) input.type = type;
  input.inputMode = keyboard === 'number' ? 'decimal' : keyboard;
  if (keyboard === 'email') keepAsTyped(input);
}
