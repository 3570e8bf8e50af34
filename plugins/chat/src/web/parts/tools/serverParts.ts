import { isRecord } from '@vorn/kernel';
import { asText } from '../../../shared/text';

/** The server's own record of one tool call, which holds more than the message shows. */
function serverCallState(serverParts: unknown, callId: string): Record<string, unknown> | undefined {
  if (!Array.isArray(serverParts)) return undefined;
  const call: unknown = serverParts.find(
    (part) => isRecord(part) && part.type === 'tool' && (part.callID ?? part.id) === callId && isRecord(part.state),
  );
  return isRecord(call) && isRecord(call.state) ? call.state : undefined;
}

export const serverMetadataText = (serverParts: unknown, callId: string, field: string): string => {
  const metadata = serverCallState(serverParts, callId)?.metadata;
  return isRecord(metadata) ? asText(metadata[field]) : '';
};
