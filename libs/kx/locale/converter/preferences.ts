/** The user's preferences for dates and times: patterns by style, and a time zone. */
export interface DateTimePreferences {
  readonly dateStyle?: { readonly short?: string; readonly medium?: string };
  readonly timeStyle?: { readonly short?: string; readonly medium?: string };
  readonly timeZone?: string;
}

let preferences: DateTimePreferences = Object.freeze({});

export function getDateTimePreferences(): DateTimePreferences {
  return preferences;
}

export function setDateTimePreferences(newPreferences: DateTimePreferences): void {
  preferences = Object.freeze({ ...newPreferences });
}
