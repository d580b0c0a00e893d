import { AgentUtils } from '../../kernel/agent.ts';

const { ANDROID, IOS, WINDOWSPHONE } = AgentUtils.OS;
const phones: readonly string[] = [ANDROID, IOS, WINDOWSPHONE];

/** The kind of keyboard that a phone shall bring up: the one wanted if it is allowed, else the one that the converter wants. */
export function chooseKeyboard(allowed: readonly string[], ...wanted: readonly unknown[]): string {
  if (!phones.includes(AgentUtils.getAgentInfo().os)) return 'text';
  return wanted.find((type): type is string => typeof type === 'string' && allowed.includes(type)) ?? 'text';
}

/** Has phones bring up that keyboard for an input. */
export function setKeyboard(input: HTMLInputElement, keyboard: string): void {
  // Browsers empty inputs of the type "number" that hold a number as people write it, such as "1,234.50 €".
  const isNumber = keyboard === 'number';
  input.type = isNumber ? 'text' : keyboard;
  if (isNumber) input.inputMode = 'decimal';
  else input.removeAttribute('inputmode');
}
