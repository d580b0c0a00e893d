/**
 * Postal codes of foreign towns, by country, region and town. Parent companies and suppliers of customers are located
 * there.
 */
export const abroad: Readonly<Record<string, Readonly<Record<string, Readonly<Record<string, readonly string[]>>>>>> = {
  JP: {
    Hokkaido: { Obihiro: ['080-0010', '080-0018'], Sapporo: ['060-0001', '060-0042'] },
    Kyoto: { Kyoto: ['600-8216', '604-8136'] },
    Osaka: { Osaka: ['530-0001', '540-0008'], Sakai: ['590-0078'] },
    Tokyo: { Chiyoda: ['100-0001', '100-0005'], Minato: ['105-0011', '108-0075'], Shibuya: ['150-0002'] },
  },
  US: {
    California: { Fresno: ['93701', '93721'], Oakland: ['94607', '94612'], Sacramento: ['95814'] },
    Massachusetts: { Boston: ['02108', '02110', '02210'], Worcester: ['01608'] },
    'New York': { Albany: ['12207'], Buffalo: ['14202', '14203'], 'New York': ['10001', '10013', '10018'] },
    Texas: { Austin: ['78701', '78704'], Houston: ['77002'] },
    Wisconsin: { 'Green Bay': ['54301'], Madison: ['53703', '53715'], Milwaukee: ['53202'] },
  },
};
