/** Country flags: cells of one atlas, and the names to choose from. */

/** In the order of the atlas, 25 to a line: ISO 3166-1, then Kosovo. */
export const FLAG_CODES: readonly string[] = (
  "ad ae af ag ai al am ao aq ar as at au aw ax az ba bb bd be bf bg bh bi bj bl bm bn bo bq br bs bt bv bw by bz " +
  "ca cc cd cf cg ch ci ck cl cm cn co cr cu cv cw cx cy cz de dj dk dm do dz ec ee eg eh er es et fi fj fk fm fo fr " +
  "ga gb gd ge gf gg gh gi gl gm gn gp gq gr gs gt gu gw gy hk hm hn hr ht hu id ie il im in io iq ir is it " +
  "je jm jo jp ke kg kh ki km kn kp kr kw ky kz la lb lc li lk lr ls lt lu lv ly " +
  "ma mc md me mf mg mh mk ml mm mn mo mp mq mr ms mt mu mv mw mx my mz na nc ne nf ng ni nl no np nr nu nz om " +
  "pa pe pf pg ph pk pl pm pn pr ps pt pw py qa re ro rs ru rw " +
  "sa sb sc sd se sg sh si sj sk sl sm sn so sr ss st sv sx sy sz " +
  "tc td tf tg th tj tk tl tm tn to tr tt tv tw tz ua ug um us uy uz va vc ve vg vi vn vu wf ws ye yt za zm zw xk"
).split(" ");

const COLUMNS = 25;
const ROWS = Math.ceil(FLAG_CODES.length / COLUMNS);

export function flagCell(code: string): { col: number; row: number } | null {
  const index = FLAG_CODES.indexOf(code);
  return index < 0 ? null : { col: index % COLUMNS, row: Math.floor(index / COLUMNS) };
}

/** CSS `background-size` and `background-position` that show one flag at this width; flags are 4:3. */
export function flagSprite(code: string, width: number): { size: string; position: string } | null {
  const cell = flagCell(code);
  if (!cell) return null;
  const height = (width * 3) / 4;
  return {
    size: `${COLUMNS * width}px ${ROWS * height}px`,
    position: `${-cell.col * width}px ${-cell.row * height}px`,
  };
}

let regionNames: Intl.DisplayNames | null | undefined;

/** The code itself where the platform knows no names. */
export function countryName(code: string): string {
  const region = code.toUpperCase();
  try {
    if (regionNames === undefined) {
      regionNames = null;
      regionNames = new Intl.DisplayNames(["tr"], { type: "region" });
    }
    return regionNames?.of(region) || region;
  } catch {
    return region;
  }
}

/** Türkiye first, the others by name. */
export function countryList(): { code: string; name: string }[] {
  const { compare } = new Intl.Collator("tr");
  return FLAG_CODES.map((code) => ({ code, name: countryName(code) })).sort(
    (a, b) => Number(b.code === "tr") - Number(a.code === "tr") || compare(a.name, b.name),
  );
}
