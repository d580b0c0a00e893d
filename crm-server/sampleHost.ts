/** The name under which the app reaches the CRM services through the gateway, as if they ran at a customer's. */
export const sampleHost = 'crm.shannoncooling.example';
/** The service that finds addresses, as the app calls it unless it is built for another. This server stands in for it. */
export const sampleGeocoder = 'geocoder.example';
