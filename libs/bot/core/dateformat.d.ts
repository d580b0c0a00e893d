declare module 'dateformat' {
  /** Throws when the date is invalid. */
  export default function dateFormat(date: Date, mask: string): string;
}
