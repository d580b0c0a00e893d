/** Each level includes the messages of the levels before it. */
export const LogLevel = { NONE: 0, ERROR: 1, WARN: 2, INFO: 3, TRACE: 4 } as const;

export type LogLevel = (typeof LogLevel)[keyof typeof LogLevel];

const levels = new Map<string, LogLevel>(Object.entries(LogLevel));

/** Returns the level with this name, ignoring case. Unknown names mean `ERROR`. */
export function levelNamed(name: string): LogLevel {
  return levels.get(name.toUpperCase()) ?? LogLevel.ERROR;
}
