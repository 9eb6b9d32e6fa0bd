import type { HeadlineTO, NuvraLinkTO } from '../../../src/pages/feed/records.ts';

/** The slides above the feed. */
export const headlines: HeadlineTO[] = [
  {
    id: 1,
    resourceType: 'news',
    preTitle: 'Resultados',
    title: 'Serra Clara cresce 14% e abre 120 vagas',
    imageBanner: '/media/nuvra/fabrica-720.jpg',
  },
  {
    id: 3,
    resourceType: 'news',
    preTitle: 'Gente',
    title: 'Festa de fim de ano: confirme a sua presença até sexta',
    imageBanner: '/media/nuvra/bolo-720.jpg',
  },
  {
    id: 1,
    resourceType: 'video',
    preTitle: 'Vídeo',
    title: 'Da lavoura ao pote: como nasce o nosso molho',
    imageBanner: '/media/nuvra/horta-720.jpg',
  },
  {
    id: 4,
    resourceType: 'news',
    preTitle: 'Bem-estar',
    title: 'Inscrições abertas para a corrida da serra',
    imageBanner: '/media/nuvra/corrida-720.jpg',
  },
];

/** Made-up link previews. A preview is used for all web addresses that contain its `address`. */
export const linkPreviews: { address: string; preview: NuvraLinkTO }[] = [
  {
    address: 'example.com/gastronomia',
    preview: {
      title: 'Os dez melhores molhos de tomate do supermercado',
      description: 'Provamos 32 marcas às cegas. O vencedor vem da Serra Gaúcha.',
      thumbName: '/media/nuvra/molhos-524.jpg',
    },
  },
  {
    address: 'example.com/treinamento',
    preview: {
      title: 'Treinamento de vendas',
      description: 'Seis vídeos curtos sobre abordagem, negociação e pós-venda.',
      thumbName: '/media/nuvra/equipe-524.jpg',
    },
  },
  {
    address: 'example.org',
    preview: {
      title: 'Guia rápido da declaração',
      description: 'Prazos, deduções e os erros mais comuns.',
    },
  },
];
