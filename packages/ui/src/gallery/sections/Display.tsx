/*
 * Puts cards, a progress bar, logos, color swatches and a link side by side for comparison by eye.
 * Everything is drawn from fixed values and the two lists below; the one reaction defined here is
 * the toast that the link raises.
 */
import { Ellipsis } from 'lucide-react';
import { Button } from '../../button/Button';
import { AnimatedVornLogo } from '../../logos/AnimatedVornLogo';
import { Card, CardDescription, CardHeader, CardTitle } from '../../display/Card';
import { ColorSwatch } from '../../display/ColorSwatch';
import { ExternalLink } from '../../display/ExternalLink';
import { FernholdLogo } from '../../logos/FernholdLogo';
import { Progress } from '../../display/Progress';
import { ProviderLogo } from '../../logos/ProviderLogo';
import { Separator } from '../../display/Separator';
import { toast } from '../../display/Toaster';
import { VornGlyph } from '../../logos/VornGlyph';
import { VornLogoMark } from '../../logos/VornLogoMark';
import { Line, Section } from '../Sheet';

/**
 * Drawn twice, first all in `mono` and then all in `color`, which makes 14 logos. The last entry
 * is written like a display name, unlike the ids before it.
 */
const providers = ['openai', 'anthropic', 'google', 'mistral', 'github-copilot', 'local', 'Acme Models'];
/**
 * These classes set the text color, and the swatch picks it up through `currentColor`. They are
 * written out in full because Tailwind looks for whole class names in the source; a name joined
 * together at run time could end up without a rule.
 */
const kinds = [
  'text-kind-violet',
  'text-kind-amber',
  'text-kind-sky',
  'text-kind-cyan',
  'text-kind-zinc',
  'text-kind-emerald',
];

/**
 * The cards stand side by side while two columns of 18em and the gap fit. The inner `min(100%,
 * 18em)` lets a column shrink with a narrower container, where a plain 18em would reach over its
 * edge. The bar's value and the text "62 %" are separate and have to be changed together.
 */
export const Display = () => (
  <Section title="Cards, logos, colours">
    <div className="grid grid-cols-[repeat(auto-fit,minmax(min(100%,18em),1fr))] gap-3">
      {(['default', 'sm'] as const).map((size) => (
        <Card key={size} size={size}>
          <CardHeader>
            <CardTitle>{size === 'sm' ? 'Small card' : 'Card'}</CardTitle>
            <CardDescription>Updated a minute ago.</CardDescription>
            <Button
              data-slot="card-action"
              variant="ghost"
              size="icon-xs"
              aria-label="More"
              className="col-start-2 row-span-2 row-start-1"
            >
              <Ellipsis />
            </Button>
          </CardHeader>
        </Card>
      ))}
    </div>
    <Progress value={62} aria-label="Downloading">
      <span>Downloading</span>
      <span className="ml-auto text-muted-foreground tabular-nums">62 %</span>
    </Progress>
    <Line>
      <AnimatedVornLogo className="size-12" />
      <VornLogoMark className="size-8" />
      <VornGlyph />
      <FernholdLogo label="Fernhold" />
      <Separator orientation="vertical" />
      {(['mono', 'color'] as const).map((variant) =>
        providers.map((provider) => (
          <ProviderLogo key={provider + variant} provider={provider} variant={variant} title={provider} />
        )),
      )}
    </Line>
    <Line>
      <ColorSwatch color="var(--primary-brand)" />
      <ColorSwatch color="var(--info)" />
      <ColorSwatch />
      <ColorSwatch dashed />
      <Separator orientation="vertical" />
      {kinds.map((kind) => (
        <ColorSwatch key={kind} color="currentColor" className={kind} />
      ))}
      <span className="text-shimmer">Considering next steps</span>
      <ExternalLink href="https://example.com/docs" onOpen={(href) => toast.info(href)}>
        Read the documentation
      </ExternalLink>
    </Line>
  </Section>
);
