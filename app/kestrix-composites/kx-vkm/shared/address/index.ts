export { followPlace } from './addressUtils.ts';
export { countryOf, offerCountries } from './country.ts';
export { type AddressPart, CountryFormat } from './countryFormat.ts';
export { PlaceSearch } from './placeSearch.ts';
