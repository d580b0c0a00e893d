export { findPlaceChanges } from './addressUtils.ts';
export { countryOf, toCountryField } from './country.ts';
export { type AddressPart, CountryFormat } from './countryFormat.ts';
export { PlaceSearch } from './placeSearch.ts';
