import { crc32 } from 'node:zlib';

/** Creates small but valid PDF, DOCX and XLSX files from text. */

export interface GeneratedFile {
  type: string;
  content: Buffer;
}

const PDF_LINES_PER_PAGE = 46;

/** Creates a PDF of A4 pages. Lines that begin with "# " are headings. */
export function createPdf(text: string): GeneratedFile {
  const lines = text.split('\n').flatMap(wrapPdfLine);
  const pages = Array.from({ length: Math.ceil(lines.length / PDF_LINES_PER_PAGE) }, (_, i) =>
    lines.slice(i * PDF_LINES_PER_PAGE, (i + 1) * PDF_LINES_PER_PAGE),
  );
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages.length}/Kids[${pages.map((_, i) => `${5 + 2 * i} 0 R`).join(' ')}]>>`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica-Bold/Encoding/WinAnsiEncoding>>',
  ];
  for (const page of pages) {
    const drawn = page.map((line) =>
      line.startsWith('# ')
        ? `/B 15 Tf (${escapePdfText(line.slice(2))}) Tj T*`
        : `/R 11 Tf (${escapePdfText(line)}) Tj T*`,
    );
    const stream = `BT 60 780 Td 16 TL ${drawn.join('\n')} ET`;
    objects.push(
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents ${objects.length + 2} 0 R` +
        '/Resources<</Font<</R 3 0 R/B 4 0 R>>>>>>',
      `<</Length ${stream.length}>>stream\n${stream}\nendstream`,
    );
  }
  let file = '%PDF-1.4\n';
  const places = objects.map((object, i) => {
    const place = file.length;
    file += `${i + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const size = objects.length + 1;
  file += `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer<</Size ${size}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`;
  return { type: 'application/pdf', content: Buffer.from(file, 'latin1') };
}

const wrapPdfLine = (line: string): string[] => line.match(/.{1,84}(?:\s|$)|^$/g) ?? [line];
const escapePdfText = (text: string): string => text.replace(/[\\()]/g, '\\$&');

const OFFICE_MIME_PREFIX = 'application/vnd.openxmlformats-officedocument.';
const XML_HEADER = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';
const escapeXml = (text: string) => text.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`);

export function createDocx(text: string): GeneratedFile {
  const paragraphs = text.split('\n').map((line) => {
    const isHeading = line.startsWith('# ');
    const run = `<w:t xml:space="preserve">${escapeXml(isHeading ? line.slice(2) : line)}</w:t>`;
    return `<w:p><w:r>${isHeading ? '<w:rPr><w:b/><w:sz w:val="32"/></w:rPr>' : ''}${run}</w:r></w:p>`;
  });
  const main = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
  return createOfficeFile('wordprocessingml.document', 'word/document.xml', {
    'word/document.xml': `<w:document xmlns:w="${main}"><w:body>${paragraphs.join('')}</w:body></w:document>`,
  });
}

export function createXlsx(rows: readonly (string | number)[][]): GeneratedFile {
  const cells = rows.map((row) => {
    const written = row.map((cell) =>
      typeof cell === 'number'
        ? `<c><v>${cell}</v></c>`
        : `<c t="inlineStr"><is><t>${escapeXml(cell)}</t></is></c>`,
    );
    return `<row>${written.join('')}</row>`;
  });
  const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
  const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
  return createOfficeFile('spreadsheetml.sheet', 'xl/workbook.xml', {
    'xl/workbook.xml': `<workbook xmlns="${main}" xmlns:r="${relations}"><sheets><sheet name="Planilha" sheetId="1" r:id="r1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': createOfficeRelationsXml('r1', 'worksheet', 'sheet1.xml'),
    'xl/sheet1.xml': `<worksheet xmlns="${main}"><sheetData>${cells.join('')}</sheetData></worksheet>`,
  });
}

const createOfficeRelationsXml = (id: string, kind: string, target: string): string =>
  '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">' +
  `<Relationship Id="${id}" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/${kind}" Target="${target}"/></Relationships>`;

function createOfficeFile(kind: string, main: string, parts: Record<string, string>): GeneratedFile {
  const types =
    '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">' +
    '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
    `<Default Extension="xml" ContentType="${OFFICE_MIME_PREFIX}spreadsheetml.worksheet+xml"/>` +
    `<Override PartName="/${main}" ContentType="${OFFICE_MIME_PREFIX}${kind}.main+xml"/></Types>`;
  const all = {
    '[Content_Types].xml': types,
    '_rels/.rels': createOfficeRelationsXml('r0', 'officeDocument', main),
    ...parts,
  };
  return { type: OFFICE_MIME_PREFIX + kind, content: createZip(all) };
}

/** Creates a ZIP archive without compression. */
function createZip(parts: Record<string, string>): Buffer {
  const files: Buffer[] = [];
  const index: Buffer[] = [];
  let place = 0;
  for (const [name, text] of Object.entries(parts)) {
    const content = Buffer.from(XML_HEADER + text);
    const fields = Buffer.alloc(26);
    fields.writeUInt16LE(20, 0);
    // 1 January 1980, the earliest date that ZIP archives support.
    fields.writeUInt16LE(33, 8);
    fields.writeUInt32LE(crc32(content), 10);
    fields.writeUInt32LE(content.length, 14);
    fields.writeUInt32LE(content.length, 18);
    fields.writeUInt16LE(name.length, 22);
    const rest = Buffer.alloc(14);
    rest.writeUInt32LE(place, 10);
    const file = Buffer.concat([Buffer.from('PK\x03\x04'), fields, Buffer.from(name), content]);
    index.push(Buffer.from('PK\x01\x02\x14\0'), fields, rest.subarray(0, 14), Buffer.from(name));
    files.push(file);
    place += file.length;
  }
  const directory = Buffer.concat(index);
  const end = Buffer.alloc(22);
  end.write('PK\x05\x06', 'latin1');
  end.writeUInt16LE(files.length, 8);
  end.writeUInt16LE(files.length, 10);
  end.writeUInt32LE(directory.length, 12);
  end.writeUInt32LE(place, 16);
  return Buffer.concat([...files, directory, end]);
}
