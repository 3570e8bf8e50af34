import type { PermissionReply } from '@vorn/agent-client';

/** The agent server's word for an answer that the chat kit gives. Throws when the answer contradicts itself. */
export function toPermissionReply({ approved, optionId }: { approved: boolean; optionId?: string }): PermissionReply {
  switch (optionId) {
    case undefined:
      return approved ? 'once' : 'reject';
    case 'once':
    case 'always':
      if (!approved) throw new Error(`VazuReza permission option "${optionId}" must approve`);
      return optionId;
    case 'reject':
      if (approved) throw new Error('VazuReza permission option "reject" must reject');
      return optionId;
    default:
      throw new Error(`Unknown VazuReza permission option "${optionId}"`);
  }
}
