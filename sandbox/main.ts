import { parseArgs } from 'node:util';
import { DEMO_PASSWORD, demoUsers } from './seed/people.ts';
import { start } from './server.ts';
import { newcomer } from './welcome.ts';

const { values } = parseArgs({
  options: { port: { type: 'string', default: '8100' }, community: { type: 'boolean', default: false } },
});

const { url, company } = await start({ port: Number(values.port), community: values.community });
const { email, cpf, externalCode, birthday } = company.people[0];
console.log(`
  ${url}

  Sign in as    ${demoUsers.ordinary} (employee)
                ${demoUsers.manager} (manager)
                ${demoUsers.administrator} (administrator)
                ${newcomer(company)?.username} (new in the company)
  Password      ${DEMO_PASSWORD}

  Forgot it?    ${email}, CPF ${cpf} or number ${externalCode}; born ${birthday}
                The codes that a company sends by SMS or e-mail appear here.
`);
