/** Days from 1 for Monday to 7 for Sunday. */
export interface Week {
  readonly firstDay: number;
  /**
   * Equals `weekendEnd` if the weekend is a single day, as in IR, where both are 5.
   */
  readonly weekendStart: number;
  readonly weekendEnd: number;
}

/**
 * The numbers skip 2 and 3, since no region here needs Tuesday or Wednesday.
 */
const [monday, thursday, friday, saturday, sunday] = [1, 4, 5, 6, 7];

const world: Week = { firstDay: monday, weekendStart: saturday, weekendEnd: sunday };

/** Regions that differ from the rest of the world. Not every browser has this data. */
const regionalWeeks: readonly (readonly [regions: string, week: Partial<Week>])[] = [
  [
    `AG AS BD BR BS BT BW BZ CA CO DM DO ET GT GU HK HN ID IS JM JP KE KH KR LA MH MM MO MT MX MZ NI NP PA PE PH PK PR PT
     PY SG SV TH TT TW UM US VE VI WS ZA ZW`,
    { firstDay: sunday },
  ],
  ['BH DZ EG IQ JO KW LY OM QA SD SY', { firstDay: saturday, weekendStart: friday, weekendEnd: saturday }],
  ['IL SA YE', { firstDay: sunday, weekendStart: friday, weekendEnd: saturday }],
  ['AF', { firstDay: saturday, weekendStart: thursday, weekendEnd: friday }],
  ['IR', { firstDay: saturday, weekendStart: friday, weekendEnd: friday }],
  ['IN', { firstDay: sunday, weekendStart: sunday }],
  ['DJ', { firstDay: saturday }],
  ['MV', { firstDay: friday }],
  ['UG', { weekendStart: sunday }],
];

/**
 * Each region gets a complete week: DJ only sets the first day to 6, and keeps the weekend from 6
 * to 7. Splitting at any run of whitespace matters because the longest list contains a line break.
 */
const weeks: ReadonlyMap<string, Week> = new Map(
  regionalWeeks.flatMap(([regions, week]) => regions.split(/\s+/).map((region) => [region, { ...world, ...week }])),
);

/**
 * Regions without an entry, including "001", have the week of the world.
 */
export function weekOf(region: string): Week {
  return weeks.get(region) ?? world;
}
