/** A writer set to one of these writes messages up to it. */
export const LogLevel = { NONE: 0, ERROR: 1, WARN: 2, INFO: 3, TRACE: 4 } as const;

export type LogLevel = (typeof LogLevel)[keyof typeof LogLevel];

const levels = new Map<string, LogLevel>(Object.entries(LogLevel));

/** The level called so in any case; errors only for every other name. */
export function levelNamed(name: string): LogLevel {
  return levels.get(name.toUpperCase()) ?? LogLevel.ERROR;
}
