export { alongItsWay, patience } from './alongItsWay';
export { directHosts, type FindProxy, firstAddress, isAmong, leadOwnRequests, proxiesOfVariables } from './proxy';
export { proxyOfSystem } from './systemProxy';
export { createTrust } from './trustedCertificates';
