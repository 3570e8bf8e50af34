/*
 * Lists the background services that plugins run, each in a row that can be expanded for details
 * and has a button to restart it. The tab reads the records from the kernel's services state; a
 * row uses the methods of the same domain object to act on them. A restart changes nothing here
 * directly: the row shows whatever status the state holds.
 */
import { kernelServicesObject, type ServiceRecord } from '@vorn/kernel';
import { useDomainObject, useDomainState, useKernel } from '@vorn/kernel/react';
import { Button } from '@vorn/ui';
import { describeService, serviceKindLabel } from '../describe/owners';
import { DetailList } from '../kit/DetailList';
import { DiagnosticsSection } from '../kit/DiagnosticsSection';
import { byName } from '../kit/byName';
import { Code, ExpandableRow, StatusBadge } from '../kit/rows';
import { useAction } from '../kit/useAction';

function ServiceRow({ serviceKey, service }: { serviceKey: string; service: ServiceRecord }) {
  const kernel = useKernel();
  // May be undefined, in which case the restart button passes undefined to run instead of a call's
  // result.
  const services = useDomainObject(kernelServicesObject);
  const run = useAction();
  // The details are a function, so describeService runs only when the row asks for them. The key
  // identifies the service to the kernel, while the title is what people read.
  return (
    <ExpandableRow
      name={service.title}
      qaId={`diagnostics-service-${serviceKey}`}
      template="narrow"
      columns={[service.title, <Code key="plugin">{service.pluginId}</Code>, serviceKindLabel(service)]}
      status={<StatusBadge status={service.status} />}
      actions={
        <Button
          variant="ghost"
          size="sm"
          aria-label={`Restart ${service.title}`}
          onClick={() => run(`Could not restart ${serviceKey}`, services?.methods.restart({ key: serviceKey }))}
        >
          Restart
        </Button>
      }
      details={() => (
        <DetailList
          items={describeService(kernel, serviceKey, service)}
          qaId={`diagnostics-service-details-${serviceKey}`}
        />
      )}
    />
  );
}

export function ServicesTab() {
  // A missing state is treated as no services, so both end in the same message below.
  const services = useDomainState(kernelServicesObject, (state) => state.services) ?? {};
  // Keeps each key with its record, because the rows need both, and orders the pairs by title.
  const entries = byName(Object.entries(services), ([, { title }]) => title);
  if (entries.length === 0) {
    return (
      <p data-qa-id="diagnostics-no-services" className="py-2 text-muted-foreground">
        No plugin runs a background service.
      </p>
    );
  }
  return (
    <DiagnosticsSection qaId="diagnostics-services">
      {entries.map(([key, service]) => (
        <ServiceRow key={key} serviceKey={key} service={service} />
      ))}
    </DiagnosticsSection>
  );
}
