import { KernelError } from '@vorn/kernel';
import { type MarketplaceInstallRequest, type MarketplaceItem, mcpConfigContent } from '../../contracts';

/** An MCP server runs programs, so it is installed only with the configuration that the person has seen. */
export function assertReviewedMcpConfig(
  item: MarketplaceItem,
  { method, reviewedContent }: Pick<MarketplaceInstallRequest, 'method' | 'reviewedContent'>,
): void {
  if (item.type !== 'mcp') return;
  if (!reviewedContent) {
    throw new KernelError('BUSINESS', 'Review this MCP’s configuration before installing it.');
  }
  if (mcpConfigContent(item, method) !== reviewedContent) {
    throw new KernelError(
      'BUSINESS',
      'This MCP’s configuration changed since you reviewed it. Check the updated configuration, then install again.',
    );
  }
}
