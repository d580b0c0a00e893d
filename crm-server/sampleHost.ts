/** Host name by which the app reaches the CRM services through the gateway, as if they ran at a customer's. */
export const sampleHost = 'crm.shannoncooling.example';
/** Host name of the geocoder that the app calls by default. This server simulates it. */
export const sampleGeocoder = 'geocoder.example';
