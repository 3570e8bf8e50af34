/*
 * Derives the origin that messages to the notebook frame are addressed to.
 */
import { embeddedHostOrigin } from '@vorn/addresses';
import { NOTEBOOK_EMBEDDED_HOST } from '../../contracts';

export const PAGE_ORIGIN = embeddedHostOrigin(NOTEBOOK_EMBEDDED_HOST);
