import { parseTable } from '../../seed/table.ts';

/** The questions: a subject, then five statements about it. */
const questionRows = parseTable(`
  Qualidade | Entrega um trabalho em que se pode confiar. | Percebe os próprios erros e os corrige. | Cuida dos detalhes que importam. | Segue os procedimentos da área. | Deixa registrado o que os outros vão precisar saber.
  Prazos | Cumpre o que combina. | Avisa cedo quando algo vai atrasar. | Sabe o que vem primeiro. | Organiza o próprio dia. | Mantém o ritmo também nos períodos difíceis.
  Colaboração | Ajuda os colegas sem que peçam. | Compartilha o que sabe. | Ouve antes de responder. | Trata todos com respeito. | Trabalha bem com outras áreas.
  Comunicação | Escreve com clareza. | Explica assuntos difíceis em palavras simples. | Conta também as más notícias. | Participa das reuniões da equipe. | Dá retorno a quem espera por ele.
  Iniciativa | Propõe melhorias. | Resolve problemas sem esperar por ordens. | Assume novas tarefas. | Pergunta quando não sabe. | Leva até o fim o que começa.
  Aprendizado | Aprende com os erros. | Busca cursos e leituras por conta própria. | Aceita críticas. | Adapta-se a novas ferramentas. | Aplica no dia a dia o que aprende.
  Segurança | Usa os equipamentos de proteção. | Aponta riscos que encontra. | Conhece as saídas de emergência. | Mantém limpo o lugar de trabalho. | Cuida dos dados da empresa e dos clientes.
  Cliente | Conhece quem recebe o seu trabalho. | Responde a reclamações com calma. | Cumpre o que promete ao cliente. | Procura a causa, não só o remendo. | Traz para a equipe o que os clientes dizem.
  Recursos | Evita desperdício. | Cuida dos equipamentos. | Compara preços antes de pedir. | Usa bem o tempo das reuniões. | Sugere como fazer o mesmo com menos.
  Valores | Age do mesmo modo quando ninguém vê. | Reconhece o mérito dos outros. | Diz o que pensa, com respeito. | Respeita as diferenças. | Fala bem da empresa, e com ela sobre o que não vai bem.
`);

export const questions = questionRows.flatMap(([subject, ...sentences]) =>
  sentences.map((description) => ({ title: subject, description })),
);

export const comments = [
  'Um ano muito bom. Parabéns!\nPara o próximo: delegar mais.',
  'Cresceu muito desde a última avaliação. Vamos combinar um curso de liderança.',
  'Trabalho sólido. Falta confiar mais no que já sabe fazer.',
  'Entregou tudo o que combinamos, e ajudou quem precisava.',
];

export const replies = ['Agradeço, e aceito o curso.', 'Concordo, e quero falar sobre os próximos passos.'];
