/*
 * Lets a client list and answer permission requests and questions. Lists are taken by the
 * directory of the request, while an answer is matched by its requestID alone. A permission is
 * refused through its reply, a question through a route of its own.
 */
import { z } from 'zod';
import { route } from '../http/route';
import type { Routes } from '../http/route';
import type { Permissions } from '../permissions/Permissions';
import type { Questions } from '../permissions/Questions';

export function requestRoutes(permissions: Permissions, questions: Questions): Routes {
  const request = { requestID: z.string() };
  return {
    'permission.list': route({}, (_fields, { directory }) => permissions.list(directory)),
    'permission.reply': route(
      {
        ...request,
        reply: z.enum(['once', 'always', 'reject']),
        message: z.string().optional(),
        interactive: z.boolean().optional(),
      },
      ({ requestID, reply, message }) => {
        permissions.reply(requestID, { reply, message });
        return true;
      },
    ),
    'question.list': route({}, (_fields, { directory }) => questions.list(directory)),
    'question.reply': route({ ...request, answers: z.array(z.array(z.string())) }, ({ requestID, answers }) => {
      // The schema lets empty lists through, outside and inside, so both `[]` and `[[]]` get here.
      questions.reply(requestID, answers);
      return true;
    }),
    'question.reject': route(request, ({ requestID }) => {
      questions.reject(requestID);
      return true;
    }),
  };
}
