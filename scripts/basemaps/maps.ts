/*
 * Defines which countries each map shows, and where. Each continental plan leads to three layers:
 * the continent, its countries and its cities. The plan of the world takes its countries from the
 * table of codes instead, and its continents are put together from the continental plans, so a
 * country added to one of these also changes the shape of its continent on the map of the world.
 */
import type { MapBox } from '../../libs/kx/thematic-map/baseMapRecord.ts';
import { countryCodes } from './countryCodes.ts';

interface Continent {
  readonly id: string;
  readonly name: string;
  readonly countries: readonly string[];
  /**
   * Place of the name on the continent's own map. It is left out of `continents`, because its
   * units are those of that map.
   */
  readonly box?: MapBox;
}

/**
 * Content of a map. Lists the ids and boxes that applications and translations rely on. Everything else is calculated.
 */
export interface MapPlan {
  /**
   * Also selects the projection, the list of cities and the rows of `bundleSizes`, and becomes
   * part of the file names, so it can't be renamed here alone.
   */
  readonly basemap: string;
  /**
   * Left, top, width and height in units of the map. Polygons that extend more than 30 units
   * beyond it are dropped as a whole, not cut off. Africa ends at 1270 + 5365 = 6635, so an island
   * may reach 6665 at most.
   */
  readonly bounds: MapBox;
  /**
   * Ids that are keys of `joined` don't belong here, since their pieces are drawn under the other
   * id and nothing would be left for them.
   */
  readonly countries: readonly string[];
  /** Countries that are drawn as part of another one on this map. */
  readonly joined: Readonly<Record<string, string>>;
  /** Boxes for the names of countries. Missing ones are calculated. */
  readonly boxes: Readonly<Record<string, MapBox>>;
}

/**
 * Doesn't trim the ids, so the lists must not contain spaces.
 */
const ids = (list: string) => list.split(',');

/**
 * The continent has no countries of its own here, because those of the plan make up its shape. The
 * order of the plans is also that of the continents on the map of the world.
 */
export const continentalMaps: readonly (MapPlan & { readonly continent: Omit<Continent, 'countries'> })[] = [
  {
    basemap: 'africa',
    bounds: [1270, 0, 5365, 4996],
    continent: { id: 'AF', name: 'Africa', box: [2284, 549, 2708, 1633] },
    countries: ids(
      'DZA,CPV,BDI,SLE,ESH,MAR,SHN,SYC,COM,COD,GIN,REU,MDG,STP,SOM,AGO,GNQ,ZMB,ETH,MUS,LSO,MYT,BFA,NER,NAM,TZA,MWI,TGO,CAF,TUN,KEN,NGA,LBY,GHA,LBR,GNB,CIV,RWA,SWZ,ERI,DJI,BEN,GMB,TCD,COG,MOZ,EGY,ZWE,MRT,BWA,GAB,SDN,SEN,ZAF,UGA,CMR,MLI',
    ),
    joined: { SSD: 'SDN' },
    boxes: {
      DZA: [2842, 138, 550, 971],
      SDN: [4455, 1283, 651, 752],
      COD: [4111, 2334, 659, 712],
      TUN: [3453, 48, 105, 349],
      ZAF: [4197, 4403, 452, 496],
      CPV: [1377, 1615, 12, 8],
      MUS: [6614, 3930, 14, 17],
      SHN: [2536, 3641, 2, 3],
      SYC: [5896, 3209, 2, 0],
    },
  },
  {
    basemap: 'asia',
    bounds: [1087, 0, 6394, 5000],
    continent: { id: 'AS', name: 'Asia', box: [1918, 1073, 2753, 2034] },
    countries: ids(
      'KGZ,BTN,WES,JOR,IDN,HKG,MDV,QAT,MYS,SYR,KHM,BGD,IRN,JPN,ARE,YEM,AFG,BHR,BRN,LBN,MAC,TWN,SGP,CHN,PHL,NPL,IND,VNM,OMN,KAZ,RUS,IRQ,GOL,ARM,PNG,KWT,TLS,PRK,LKA,MMR,GAZ,UNN,ISR,LAO,UZB,MNG,THA,PAK,KOR,SAU,TKM,TJK,GEO,AZE',
    ),
    joined: {},
    boxes: {
      RUS: [1911, 1073, 2578, 564],
      CHN: [3263, 2432, 1407, 759],
      PNG: [6877, 3896, 435, 70],
      MAC: [4782, 3431, 1, 1],
      GAZ: [1187, 2457, 1, 1],
      MDV: [2621, 4637, 0, 0],
    },
  },
  {
    basemap: 'australia',
    bounds: [110, -1, 6720, 4452],
    continent: { id: 'AU', name: 'Australia', box: [1205, 859, 2805, 1798] },
    countries: ids('AUS,NZL'),
    joined: {},
    boxes: { AUS: [1205, 859, 2805, 1798], NZL: [5628, 4017, 286, 288] },
  },
  {
    basemap: 'europe',
    bounds: [1075, 0, 5855, 5004],
    continent: { id: 'EU', name: 'Europe', box: [2776, 2625, 2241, 1003] },
    countries: ids(
      'ESP,MDA,MKD,BGR,MCO,ISL,MLT,LVA,GRC,TUR,DEU,MNE,GIB,LUX,SMR,SVK,BIH,ITA,POL,NOR,ALB,LTU,PRT,DNK,LIE,SVN,CYP,SWE,FRO,AND,CZE,AUT,FRA,CHE,IRL,HRV,BLR,BEL,EST,NLD,UKR,ROU,HUN,SCG,GBR,FIN',
    ),
    joined: { ALA: 'FIN', GGY: 'GBR', IMN: 'GBR', JEY: 'GBR', SRB: 'SCG', VAT: 'ITA' },
    boxes: { FRA: [2199, 3050, 620, 845], UKR: [4432, 2679, 1241, 417], MCO: [2936, 3894, 0, 1] },
  },
  {
    basemap: 'northAmerica',
    bounds: [1536, 4, 4928, 4996],
    continent: { id: 'NA', name: 'North America', box: [2848, 894, 1164, 2400] },
    countries: ids(
      'CUB,SLV,SPM,CYM,KNA,ATG,DOM,TCA,PRI,MTQ,AIA,GLP,HTI,USA,ABW,VIR,PAN,GTM,BRB,LCA,DMA,JAM,GRD,NIC,BHS,CAN,BMU,VCT,BLZ,CRI,MSR,VGB,HND,MEX',
    ),
    joined: {},
    boxes: {
      CAN: [2848, 894, 1164, 1086],
      USA: [2924, 2141, 1100, 1087],
      MEX: [3456, 3812, 398, 500],
      BRB: [6453, 4213, 6, 4],
      BMU: [5679, 3079, 1, 1],
      GRD: [6339, 4335, 0, 1],
      AIA: [6108, 3982, 0, 1],
      CYM: [4930, 4208, 2, 0],
    },
  },
  {
    basemap: 'southAmerica',
    bounds: [2260, 0, 3477, 4990],
    continent: { id: 'SA', name: 'South America', box: [3207, 658, 1340, 2627] },
    countries: ids('GUF,GUY,PRY,SUR,BRA,CHL,TTO,FLK,BOL,ECU,ARG,COL,URY,PER,VEN'),
    joined: {},
    boxes: {
      BRA: [4120, 950, 1241, 1420],
      ARG: [3376, 2712, 715, 1022],
      CHL: [3207, 2469, 124, 480],
      TTO: [3639, 63, 25, 31],
      FLK: [4229, 4668, 24, 28],
    },
  },
];

/** Countries and territories that aren't on the map of any continent. */
const elsewhere: Readonly<Record<string, readonly string[]>> = {
  AF: ids('IOT'),
  AS: ids('PSE'),
  AU: ids('ASM,COK,FJI,FSM,GUM,KIR,MHL,MNP,NCL,NFK,NIU,NRU,PCN,PLW,PYF,SLB,TON,TUV,VUT,WLF,WSM'),
  NA: ids('BLM,CUW,GRL,MAF,SXM'),
};

/**
 * No continent lists these ids either, so they appear in neither the countries nor the continents
 * of the world.
 */
const uninhabited = new Set(['ATF', 'HMD', 'SGS', 'UMI']);

/**
 * GAZ and WES, which `piecesOf` separates from PSE, are united again on this map. For the layer of
 * continents, this works because `elsewhere` adds PSE to Asia. ALA is filtered out of the
 * countries because its pieces are drawn with FIN.
 */
export const world: MapPlan = {
  basemap: 'world',
  bounds: [-106, 776, 8121, 3431],
  countries: countryCodes.map(({ id }) => id).filter((id) => !uninhabited.has(id) && id !== 'ALA'),
  joined: { ALA: 'FIN', GAZ: 'PSE', WES: 'PSE' },
  boxes: {},
};

/** A country on two continents belongs to the one whose map shows it. */
export const continents: readonly Continent[] = continentalMaps.map(
  ({ continent: { id, name }, countries, joined }) => ({
    id,
    name,
    countries: [...countries, ...Object.keys(joined), ...(elsewhere[id] ?? [])],
  }),
);
