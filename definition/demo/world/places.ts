/*
 * Lists Irish towns in two levels of detail. `places` has the postal and phone areas needed for
 * full addresses, while `otherTowns` only has town and county and is flattened from lists by
 * county. The service records join both lists into one set of searchable places, so a town should
 * be in just one of them.
 */
import type { NonEmpty } from '../random.ts';

export interface Place {
  /**
   * Map positions are looked up by this exact spelling.
   */
  readonly town: string;
  /**
   * Includes the "Co." prefix, which keeps the county of Tipperary distinct from the town.
   */
  readonly county: string;
  /** First half of the postal code. */
  readonly area: string;
  /** Area code of landline numbers. */
  readonly dialling: string;
}

/**
 * All four arguments are strings, so the compiler doesn't notice if two are swapped.
 */
const place = (town: string, county: string, area: string, dialling: string): Place => ({
  town,
  county,
  area,
  dialling,
});

/**
 * Neither code identifies a town: Tralee and Dingle share both V92 and 066. Dialling codes are
 * text to keep the leading zero, and their length varies, as 0504 for Thurles shows. `Random.pick`
 * chooses by index, so adding or moving a place can change what a seed yields.
 */
export const places: NonEmpty<Place> = [
  place('Mallow', 'Co. Cork', 'P51', '022'),
  place('Fermoy', 'Co. Cork', 'P61', '025'),
  place('Bandon', 'Co. Cork', 'P72', '023'),
  place('Clonakilty', 'Co. Cork', 'P85', '023'),
  place('Kinsale', 'Co. Cork', 'P17', '021'),
  place('Midleton', 'Co. Cork', 'P25', '021'),
  place('Youghal', 'Co. Cork', 'P36', '024'),
  place('Skibbereen', 'Co. Cork', 'P81', '028'),
  place('Tralee', 'Co. Kerry', 'V92', '066'),
  place('Killarney', 'Co. Kerry', 'V93', '064'),
  place('Dingle', 'Co. Kerry', 'V92', '066'),
  place('Listowel', 'Co. Kerry', 'V31', '068'),
  place('Newcastle West', 'Co. Limerick', 'V42', '069'),
  place('Adare', 'Co. Limerick', 'V94', '061'),
  place('Ennis', 'Co. Clare', 'V95', '065'),
  place('Shannon', 'Co. Clare', 'V14', '061'),
  place('Kilrush', 'Co. Clare', 'V15', '065'),
  place('Nenagh', 'Co. Tipperary', 'E45', '067'),
  place('Thurles', 'Co. Tipperary', 'E41', '0504'),
  place('Clonmel', 'Co. Tipperary', 'E91', '052'),
  place('Cahir', 'Co. Tipperary', 'E21', '052'),
  place('Tipperary', 'Co. Tipperary', 'E34', '062'),
  place('Dungarvan', 'Co. Waterford', 'X35', '058'),
  place('Tramore', 'Co. Waterford', 'X91', '051'),
  place('New Ross', 'Co. Wexford', 'Y34', '051'),
  place('Enniscorthy', 'Co. Wexford', 'Y21', '053'),
  place('Kilkenny', 'Co. Kilkenny', 'R95', '056'),
  place('Galway', 'Co. Galway', 'H91', '091'),
  place('Tuam', 'Co. Galway', 'H54', '093'),
  place('Westport', 'Co. Mayo', 'F28', '098'),
];

/**
 * Counties must be spelled as in `places`, because the service records remove duplicates by exact
 * text and would otherwise create a second county. Each town takes its county from the key, so
 * Bantry becomes a town in Co. Cork.
 */
const otherTownsByCounty = {
  'Co. Clare': ['Ennistymon', 'Killaloe', 'Scariff'],
  'Co. Cork': [
    ...['Ballincollig', 'Bantry', 'Blarney', 'Carrigaline', 'Castletownbere', 'Charleville', 'Cobh', 'Cork'],
    ...['Dunmanway', 'Kanturk', 'Little Island', 'Macroom', 'Millstreet', 'Mitchelstown', 'Schull'],
  ],
  'Co. Dublin': ['Dublin', 'Swords'],
  'Co. Galway': ['Athenry', 'Ballinasloe', 'Clifden', 'Dunmore', 'Gort', 'Loughrea'],
  'Co. Kerry': ['Ballybunion', 'Cahersiveen', 'Castleisland', 'Kenmare', 'Killorglin', 'Sneem'],
  'Co. Kilkenny': ['Callan', 'Castlecomer', 'Thomastown'],
  'Co. Limerick': ['Abbeyfeale', 'Kilmallock', 'Limerick', 'Rathkeale'],
  'Co. Mayo': ['Ballina', 'Castlebar'],
  'Co. Tipperary': ['Carrick-on-Suir', 'Cashel', 'Roscrea', 'Templemore'],
  'Co. Waterford': ['Cappoquin', 'Lismore', 'Waterford'],
  'Co. Wexford': ['Gorey', 'Rosslare', 'Wexford'],
};

/** Cities, and other towns that users can choose in an address. Only the best-known customers are there. */
export const otherTowns: readonly Pick<Place, 'town' | 'county'>[] = Object.entries(otherTownsByCounty).flatMap(
  ([county, towns]) => towns.map((town) => ({ town, county })),
);
