import type { TypeBoxTypeProvider } from '@fastify/type-provider-typebox';
import type { Api } from './feature.ts';
import type { World } from './world.ts';

/** Registers calls that only the staff of events have permission for. The check applies to every call added here. */
export function registerStaffOnlyEndpoints(
  api: Api,
  { company }: World,
  registerEndpoints: (desk: Api) => void,
): void {
  api.register((scope, _options, done) => {
    scope.addHook('preValidation', (request, _reply, next) => {
      company.requirePermission(request.user, 'MANAGER_EVENTS');
      next();
    });
    registerEndpoints(scope.withTypeProvider<TypeBoxTypeProvider>());
    done();
  });
}
